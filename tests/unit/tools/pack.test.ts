import { spawnSync } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { SHOP_CSV, shop } from 'support/document-fixtures';
import { expect, onTestFinished, test } from 'vitest';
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
