import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { DESCRIPTION_FILE, type Description, parseDescription } from 'engine/format/description';
import { within } from 'engine/validate';

const DATA_FILE = 'data.csv';

/** What a document is packed from. A template has no CSV. */
export interface DocumentSource {
  description: Description;
  csv?: string;
}

/** Reads document.json and data.csv from a folder. */
export function readSource(folder: string): DocumentSource {
  const json = readFileSync(join(folder, DESCRIPTION_FILE), 'utf8');
  const dataPath = join(folder, DATA_FILE);
  return {
    description: parseDescription(within(DESCRIPTION_FILE, () => JSON.parse(json))),
    csv: existsSync(dataPath) ? readFileSync(dataPath, 'utf8') : undefined,
  };
}
