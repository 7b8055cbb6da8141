import { ChromeClient, type LauncherScripts } from 'qv/veveravod/client/chrome-client';

/** Starts the hosted client on the platform that the page's features ask for. A page without any is a packaged app. */
export function launch(scripts: LauncherScripts): ChromeClient {
  const { wasm, multiBrowser } = window.globalFeatures ?? {};
  return new ChromeClient(scripts, wasm ? ChromeClient.PLATFORM_BROWSER : ChromeClient.PLATFORM_CHROME, multiBrowser);
}
