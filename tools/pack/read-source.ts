import { isUtf8 } from 'node:buffer';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { DESCRIPTION_FILE, type Description, parseDescription } from 'engine/format/description';
import { within } from 'engine/validate';
import { parseJson } from './parse-json';

const DATA_FILE = 'data.csv';
/** How Node refuses a text above 512 MB, and a file above 2 GB. */
const TOO_LARGE = ['ERR_STRING_TOO_LONG', 'ERR_FS_FILE_TOO_LARGE'];

/** What a document is packed from. A template has no CSV. */
export interface DocumentSource {
  description: Description;
  csv?: string;
}

/** Reads document.json and data.csv from a folder. */
export function readSource(folder: string): DocumentSource {
  const descriptionPath = join(folder, DESCRIPTION_FILE);
  if (!existsSync(folder)) {
    throw new Error(`There is no folder ${folder}; name the one that holds ${DESCRIPTION_FILE} and ${DATA_FILE}`);
  }
  if (!existsSync(descriptionPath)) {
    throw new Error(`${folder} has no ${DESCRIPTION_FILE}; write one as docs/document-format.md shows`);
  }
  const json = readText(descriptionPath);
  const dataPath = join(folder, DATA_FILE);
  return {
    description: parseDescription(within(DESCRIPTION_FILE, () => parseJson(json))),
    csv: existsSync(dataPath) ? readData(dataPath) : undefined,
  };
}

function readData(path: string): string {
  try {
    return readText(path);
  } catch (cause) {
    if (!(cause instanceof Error && 'code' in cause && TOO_LARGE.includes(String(cause.code)))) throw cause;
    const advice = 'write the .zpx yourself, with a table.arrow, as docs/document-format.md shows';
    throw new Error(`${path} is above 512 MB, the most that can be read; ${advice}`, { cause });
  }
}

/** A file's text, without a byte order mark. Another encoding is refused, since its accents would be lost. */
function readText(path: string): string {
  const bytes = readFileSync(path);
  if (!isUtf8(bytes)) throw new Error(`${path} is not in UTF-8; save it again with that encoding`);
  return new TextDecoder().decode(bytes);
}
