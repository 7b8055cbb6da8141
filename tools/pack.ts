// Packs a folder with document.json and data.csv into a document: `npm run pack -- <folder> <out.zpx>`.
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, extname, resolve } from 'node:path';
import { DESCRIPTION_FILE } from 'engine/format/description';
import { modelOf, packDocument, packTable, readTable } from 'engine/format/pack';
import type { Model } from 'engine/model/model';
import type { Table } from 'engine/table/table';
import { messageOf, within } from 'engine/validate';
import { checkView } from './pack/check-view';
import { omissionsOf } from './pack/omissions';
import { ProgressLine } from './pack/progress-line';
import { readSource } from './pack/read-source';

const progress = new ProgressLine();

/** npm runs scripts in the project's root; paths are meant from where it was called. */
const fromCaller = (path: string) => resolve(process.env.INIT_CWD ?? '.', path);

/** Reads and checks a folder. A template has no table. The CSV's text ends here, before packing needs the memory. */
function read(folder: string, target: string): { model: Model; table?: Table } {
  const { description, csv } = readSource(folder);
  const ending = description.requests ? '.zpt' : '.zpx';
  if (extname(target) !== ending)
    throw new Error(`The name of this ${description.viewType} file must end in ${ending}`);
  const model = modelOf(description);
  within(DESCRIPTION_FILE, () => checkView(model));
  if (csv === undefined) return { model };
  return { model, table: readTable(model, csv, (done) => progress.show('Reading data.csv', done)) };
}

function pack([folder, target, ...rest]: string[]): void {
  if (!folder || !target || rest.length > 0) throw new Error('Usage: npm run pack -- <folder> <out.zpx | out.zpt>');
  const { model, table } = read(fromCaller(folder), target);
  progress.show('Compressing');
  const bytes = table ? packTable(model, table) : packDocument(model.description);
  progress.erase();
  for (const warning of table ? omissionsOf(model, table) : []) console.warn(`Warning: ${warning}`);
  mkdirSync(dirname(fromCaller(target)), { recursive: true });
  writeFileSync(fromCaller(target), bytes);
  console.log(`Packed "${model.description.title}" into ${target} (${bytes.length.toLocaleString('en')} bytes)`);
}

try {
  pack(process.argv.slice(2));
} catch (error) {
  progress.erase();
  console.error(messageOf(error));
  process.exitCode = 1;
}
