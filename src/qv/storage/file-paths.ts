const ANDROID_BASE_PATH = 'file:///android_asset/';
const WINDOWS_BASE_PATH = 'ms-appx:///';

/** The top-level folders of the device's storage, and the addresses of the files that ship with the app. */
export const FilePaths = {
  /** Files while they are being downloaded. */
  DOWNLOADS_PATH: '__ORLANI_DOWNLOADS__',
  /** One folder for each library item. */
  LIBRARY_PATH: '__ORLANI_LIBRARY__',
  /** One folder for each server, with one for each of its themes. */
  THEMES_PATH: '__ORLANI_THEMES__',
  /** Sign-in pages that arrived as text. */
  TEMP_PATH: '__ORLANI_TEMP__',
  ANDROID_BASE_PATH,
  WINDOWS_BASE_PATH,

  /** The address of one of the app's own files, which depends on where the page came from. */
  relativeToAbsolute(path: string, page: Pick<Location, 'protocol' | 'origin'> = location): string {
    switch (page.protocol) {
      case 'file:':
        return ANDROID_BASE_PATH + path;
      case 'C:':
      case 'ms-appx:':
        return WINDOWS_BASE_PATH + path;
      case 'http:':
      case 'https:':
        return `${page.origin}/${path}`;
      default:
        return path;
    }
  },

  absoluteToRelative(address: string): string {
    const base = [ANDROID_BASE_PATH, WINDOWS_BASE_PATH].find((candidate) => address.startsWith(candidate));
    return address.slice(base?.length);
  },
} as const;
