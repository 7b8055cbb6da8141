/** A desktop browser's tab, or a packaged app of the Chrome browser. */
export type LauncherPlatform = 'browser' | 'chrome';

/** The oldest browser that can run a packaged app. */
export const MIN_VERSION = { chrome: 43 };

const EMBED_TYPE = 'application/x-pnacl';

/** Whether this browser can run the document engine. Without `multiBrowserSupport`, only Chrome is let in. */
export function isSupported(platform: LauncherPlatform, multiBrowserSupport: boolean): boolean {
  const isChrome = navigator.userAgent.toLowerCase().includes('chrome');
  if (platform === 'browser') return (multiBrowserSupport || isChrome) && typeof WebAssembly === 'object';

  const version = Number(/Chrome\/(\d+)/.exec(navigator.appVersion)?.[1] ?? 0);
  return isChrome && EMBED_TYPE in navigator.mimeTypes && version >= MIN_VERSION.chrome;
}
