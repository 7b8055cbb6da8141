/** Links of these kinds run code as the app, or reach into the device. */
const REFUSED_PROTOCOLS = ['javascript:', 'data:', 'vbscript:', 'blob:', 'file:'];

/**
 * Whether a link from a document may be opened. It is parsed as the browser would, so letter case, leading control
 * characters and embedded tabs hide nothing.
 */
export function isSafeLink(link: string): boolean {
  try {
    return !REFUSED_PROTOCOLS.includes(new window.URL(link, location.href).protocol);
  } catch {
    return false;
  }
}
