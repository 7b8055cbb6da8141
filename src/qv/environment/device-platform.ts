/** Platform names as the device-information plugin reports them. */
export const DevicePlatform = {
  ANDROID: 'Android',
  /** The packaged browser app. */
  CHROME: 'chrome',
  /** A desktop browser. */
  BROWSER: 'browser',
} as const;
