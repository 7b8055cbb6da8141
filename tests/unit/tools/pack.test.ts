import { spawnSync } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { modelOf } from 'engine/format/pack';
import { SHOP_CSV, shop } from 'support/document-fixtures';
import { expect, onTestFinished, test } from 'vitest';
import { checkView } from '../../../tools/pack/check-view';
import { omissionsOf } from '../../../tools/pack/omissions';
import { open } from '../engine/harness';

function pack(csv: string) {
  const folder = mkdtempSync(join(tmpdir(), 'pack-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  writeFileSync(join(folder, 'document.json'), JSON.stringify(shop().description));
  writeFileSync(join(folder, 'data.csv'), csv);
  const target = join(folder, 'out', 'shop.zpx');
  return { target, ...spawnSync('npx', ['tsx', 'tools/pack.ts', folder, target], { encoding: 'utf8' }) };
}

test('a folder becomes a document that opens', async () => {
  const { target, status } = pack(SHOP_CSV);
  expect(status).toBe(0);
  expect(await (await open(readFileSync(target))).values('sales')).toEqual([[163]]);
});

test('a fault is reported with its place, and nothing is written', () => {
  const { target, status, stderr } = pack(`${SHOP_CSV}North,Oslo\n`);
  expect(status).toBe(1);
  expect(stderr).toContain('data.csv: line 9 has 2 cells');
  expect(existsSync(target)).toBe(false);
});

test.each<[object, string]>([
  [{ viewType: 'VESK' }, 'cannot show a VESK document'],
  [{ title: ' ' }, '"title" is empty'],
  [{ viewType: 'GRAVO', columns: undefined }, 'needs "columns"'],
  [{ columns: ['sales', 'sales'] }, 'columns: "sales" is listed twice'],
  [{ fields: shop().description.fields.map((field) => ({ ...field, format: 'DD/MM/YYYY' })) }, 'has "D"'],
])('a description that no view can show is refused: %#', (changes, message) => {
  expect(() => checkView(modelOf({ ...shop().description, ...changes }))).toThrow(message);
});

test('rows and series that no view will show are warned of', () => {
  const dataObjects = [
    { id: 'mix', type: 'CHART', chartType: 'STACKED_COLUMN', dimensions: ['month', 'product'], measures: ['sales'] },
  ];
  const model = modelOf({ ...shop().description, dataObjects, columns: ['mix'], dashboard: undefined });
  const rows = [...'abcdefghijk'].map((product) => `,Oslo,2025-01-01,${product},1,2,Ada`);
  expect(omissionsOf(model, [SHOP_CSV.split('\n')[0], ...rows].join('\n'))).toEqual([
    expect.stringContaining('"region" is empty in 11 of the rows'),
    expect.stringContaining('"mix" has 11 series'),
  ]);
});
