import { mkdirSync, writeFileSync } from 'node:fs';
import { modelOf } from 'engine/format/pack';
import { packSample, SAMPLES } from '../../samples/catalog';

const SAMPLES_FOLDER = new URL('../../public/samples/', import.meta.url);
/** Where the hosted client's samples screen downloads them from. */
const HOSTED_FOLDER = new URL('../../public/www/samples/', import.meta.url);
const GENERATED_FOLDER = new URL('../../src/generated/', import.meta.url);

/** Packs the sample documents, and lists them with their true sizes and dates for the samples screen. */
export function generate(): void {
  for (const folder of [SAMPLES_FOLDER, HOSTED_FOLDER, GENERATED_FOLDER]) mkdirSync(folder, { recursive: true });
  const index = Object.entries(SAMPLES).map(([viewType, sample]) => {
    const bytes = packSample(sample);
    for (const folder of [SAMPLES_FOLDER, HOSTED_FOLDER]) writeFileSync(new URL(sample.fileName, folder), bytes);
    const { description, dateCreated, dateUpdated } = modelOf(sample.description);
    return {
      fileName: sample.fileName,
      viewType,
      title: description.title,
      fileSize: bytes.length,
      dateCreated,
      dateUpdated,
    };
  });
  writeFileSync(new URL('samples.json', GENERATED_FOLDER), `${JSON.stringify(index, null, 2)}\n`);
}
