import { deviceStorage } from 'platform/device-storage';
import { getLogger } from 'platform/logging';
import { setProperties } from 'platform/set-properties';
import { FilePaths } from 'qv/storage/file-paths';
import { Theme } from 'qv/styles/theme';
import { FileUtil } from 'qv/utils/file-util';
import { parseJsonBody } from 'qv/utils/json-body';
import { ZipUtil } from 'qv/utils/zip-util';

export const THEME_LOCATIONS_KEY = 'ORLANI_THEME_URLS';

const THEME_FILE = 'theme.json';
/** Archives pack brackets into nothing, and a parser would hold the app for seconds over 16 MB of them. */
const MAX_THEME_LENGTH = 2 ** 20;
const LOGO_FILE = 'logo@2x.png';
/** The length of a data URL that holds a type and no bytes. */
const EMPTY_IMAGE_LENGTH = 'data:image/png;base64,'.length;

const logger = getLogger('qv.veveravod.client.ThemeManager');

/** The themes known of one server. A removed one leaves an empty text, since folders are named by position. */
interface ThemeLocation {
  server: string;
  files: string[];
}

function readLocations(): ThemeLocation[] {
  const stored = parseJsonBody<object>(deviceStorage.getItem(THEME_LOCATIONS_KEY));
  return Array.isArray(stored) ? stored : [];
}

function writeLocations(locations: ThemeLocation[]): void {
  deviceStorage.setItem(THEME_LOCATIONS_KEY, JSON.stringify(locations));
}

/** The names in a folder, without creating it; none when it cannot be read. */
async function namesIn(folder: string): Promise<string[]> {
  try {
    const entries = await FileUtil.readDirectory(folder, undefined, false);
    return entries.map(({ name }) => name);
  } catch {
    return [];
  }
}

/** The place on the device of one theme of one server. */
export class ThemeFolder {
  readonly path: string;

  /** Gives the theme a slot in the known locations if it has none yet. */
  constructor(
    readonly serverURL: string,
    readonly uid: string,
  ) {
    const locations = readLocations();
    if (!locations.some(({ server }) => server === serverURL)) locations.push({ server: serverURL, files: [] });
    const serverIndex = locations.findIndex(({ server }) => server === serverURL);
    const { files } = locations[serverIndex];
    if (!files.includes(uid)) {
      files.push(uid);
      writeLocations(locations);
    }
    this.path = `${FilePaths.THEMES_PATH}/${serverIndex}/${files.indexOf(uid)}`;
  }

  /** The themes that are on the device. */
  static async list(): Promise<ThemeFolder[]> {
    const folders: ThemeFolder[] = [];
    for (const serverSlot of await namesIn(FilePaths.THEMES_PATH)) {
      for (const slot of await namesIn(`${FilePaths.THEMES_PATH}/${serverSlot}`)) {
        const location = readLocations()[Number(serverSlot)];
        const uid = location?.files[Number(slot)];
        if (uid) folders.push(new ThemeFolder(location.server, uid));
      }
    }
    return folders;
  }

  /** Names the theme in maps and in the log. */
  get key(): string {
    return themeKey(this.serverURL, this.uid);
  }

  /** Whether there is a theme file. Asking first keeps a read from creating an empty one. */
  async holdsTheme(): Promise<boolean> {
    return (await namesIn(this.path)).includes(THEME_FILE);
  }

  /** The theme, or undefined when its file is corrupt or far too long. Rejects when the file cannot be read. */
  async read(): Promise<Theme | undefined> {
    const text = await FileUtil.read(`${this.path}/${THEME_FILE}`);
    if (text.length > MAX_THEME_LENGTH) return undefined;
    try {
      const theme = setProperties(new Theme(), { serverURL: this.serverURL, uid: this.uid });
      theme.readExternal(JSON.parse(text));
      return theme.palette ? theme : undefined;
    } catch (reason) {
      logger.warn(`The theme file of ${this.key} is damaged`, reason);
      return undefined;
    }
  }

  /** The logo as a data URL. Rejects when there is none. */
  async readLogo(): Promise<string> {
    const exists = (await namesIn(this.path)).includes(LOGO_FILE);
    const path = `${this.path}/${LOGO_FILE}`;
    const image = exists ? await FileUtil.read(path, undefined, FileUtil.READ_TYPE_DATA_URL) : '';
    if (image.length <= EMPTY_IMAGE_LENGTH) throw new Error(`The theme ${this.key} has no logo`);
    return image;
  }

  /** Fills the folder from a zip archive. `label` names the theme in the log. */
  async unpack(bytes: ArrayBuffer, label: string): Promise<void> {
    const archive = await FileUtil.write(`${this.path}.zip`, undefined, bytes);
    logger.debug(`theme.zip saved for: ${label} at: ${archive}`);
    try {
      await ZipUtil.unzip(archive, this.path);
      logger.debug(`Theme unzipped for: ${label}: ${await namesIn(this.path)}`);
    } catch (error) {
      logger.error(`Failed to unzip theme for: ${label} at: ${archive}`, error);
      await this.clear();
      throw error;
    } finally {
      await FileUtil.removeFileByPath(archive);
      logger.debug(`theme.zip removed for: ${label} at: ${archive}`);
    }
  }

  /** Deletes the files. Resolves with whether that worked. */
  async clear(): Promise<boolean> {
    try {
      await FileUtil.removeDirectory(this.path, undefined, true);
      logger.debug(`Theme removed from: ${this.path}`);
      return true;
    } catch (reason) {
      logger.warn(`Failed to remove theme from: ${this.path}`, reason);
      return false;
    }
  }

  /** Deletes the files and gives up the slot. */
  async remove(): Promise<void> {
    if (!(await this.clear())) return;
    const emptied = ({ server, files }: ThemeLocation) => ({
      server,
      files: files.map((uid) => (server === this.serverURL && uid === this.uid ? '' : uid)),
    });
    writeLocations(readLocations().map(emptied));
  }
}

/** Names a server's theme. */
export function themeKey(serverURL: string | undefined, uid: string | undefined): string {
  return `${serverURL}: ${uid}`;
}
