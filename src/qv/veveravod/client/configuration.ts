import { $ } from 'platform/page';

/** The contents of `plist.json`. A white-label build may leave out any member. */
export interface AppConfiguration {
  OrlaniGalleryBackground?: boolean;
  OrlaniActiveColor?: string;
  OrlaniInactiveColor?: string;
  OrlaniCustomNavTintColor?: string;
  OrlaniRemoveSamples?: boolean;
  OrlaniRemoveTour?: boolean;
  /** A whole number, as text. */
  OrlaniNumberOfAccountsAllowed?: string;
  /** Starts with the white-label home page while nobody is signed in. */
  OrlaniEnableSimplifiedManager?: boolean;
  /** The host name, without a scheme, at which the white-label page signs in. */
  ServerURL?: string;
  OrlaniSecurityPolicy?: { DisableOrlaniCast?: boolean; DisableOpenFromURL?: boolean };
  URL_types?: { URL_identifier?: string; URL_schemes?: string };
  AppName?: string;
  AppPackage?: string;
}

const CONFIGURATION_FILE = 'plist.json';

/** The app configuration, read once at start-up from the file next to the start page. */
export class Configuration {
  private static instance?: Configuration;

  /** Absent until `initialize` has succeeded. */
  json?: AppConfiguration;

  private constructor() {
    if (Configuration.instance)
      throw new Error('This class cannot be instantiated manually.  Use static getInstance()');
  }

  static getInstance(): Configuration {
    Configuration.instance ??= new Configuration();
    return Configuration.instance;
  }

  /** Rejected when the file cannot be loaded or parsed. */
  initialize(): JQuery.Promise<void> {
    return $.getJSON(CONFIGURATION_FILE).pipe((json: AppConfiguration) => {
      if (window.globalUrlScheme) json.URL_types = { ...json.URL_types, URL_schemes: window.globalUrlScheme };
      this.json = json;
    });
  }
}
