const env = import.meta.env;

const productDomain: string = env.VITE_PRODUCT_DOMAIN || 'orlani.example';

/** The outside services that a build points at. The defaults are reserved example addresses. */
export const Deployment: Readonly<
  Record<
    | 'productDomain'
    | 'hostedServiceDomain'
    | 'mapSearchHost'
    | 'appURL'
    | 'siteURL'
    | 'browserDownloadURL'
    | 'supportAddress'
    | 'northAmericaURL'
    | 'europeURL',
    string
  >
> = {
  /** Names the app in an account's permissions. */
  productDomain,
  hostedServiceDomain: env.VITE_HOSTED_SERVICE_DOMAIN || `cloud.${productDomain}`,
  mapSearchHost: env.VITE_MAP_SEARCH_HOST || 'maps.example.com',
  /** The page for people who do not have the app yet. */
  appURL: env.VITE_APP_URL || `https://${productDomain}/get`,
  /** Where the page for unsupported browsers sends people. */
  siteURL: env.VITE_SITE_URL || `https://${productDomain}`,
  browserDownloadURL: env.VITE_BROWSER_DOWNLOAD_URL || `https://${productDomain}/browsers`,
  /** Receives the developer logs that users mail. */
  supportAddress: env.VITE_SUPPORT_ADDRESS || `support@${productDomain}`,
  /** The two cloud servers that the account chooser offers. */
  northAmericaURL: env.VITE_NORTH_AMERICA_URL || `https://cloud.${productDomain}`,
  europeURL: env.VITE_EUROPE_URL || `https://eu.cloud.${productDomain}`,
};
