// Makes the files that are not committed. `npm run generate -- icons` runs just the generators named.
import { readdirSync } from 'node:fs';
import { basename } from 'node:path';

interface Generator {
  generate(): void | Promise<void>;
}

const folder = new URL('generators/', import.meta.url);
const asked = process.argv.slice(2);
const all = readdirSync(folder)
  .filter((file) => file.endsWith('.ts'))
  .map((file) => basename(file, '.ts'));

for (const name of asked.length > 0 ? asked : all) {
  if (!all.includes(name)) throw new Error(`There is no generator "${name}". There are: ${all.join(', ')}.`);
  const generator: Generator = await import(new URL(`${name}.ts`, folder).href);
  await generator.generate();
}
