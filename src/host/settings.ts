const env = import.meta.env;

/**
 * What differs from one deployment of the device page to the next. Values come from the build's environment or from
 * `.env.local`; they end up in the bundle.
 */
export const settings = {
  /** The app's migrations compare against it, so it must never go down. */
  versionName: env.VITE_VERSION_NAME ?? '1.5.0',
  debugMode: env.VITE_DEBUG_MODE === 'true',
  /** The OAuth client that servers know this app as. Without a secret it is a public client. */
  clientID: env.VITE_CLIENT_ID || 'orlani',
  clientSecret: env.VITE_CLIENT_SECRET ?? '',
  /** The documents of `public/samples/` that a new device starts with. */
  samples: [
    'dorvan-sales-by-store.zpx',
    'gravo-prescriber-info.zpx',
    'kirvo-pharma-kpi-dashboard.zpx',
    'roven-sales-overview.zpx',
    'stravel-retail-operations.zpx',
  ],
  /** How long the first start waits for more of them while nothing arrives. */
  sampleSilenceMs: 20_000,
};
