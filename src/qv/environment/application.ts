/** What the app calls itself when it registers the device with a server. The start-up sets both. */
export class Application {
  static appName?: string;
  static version?: string;
}
