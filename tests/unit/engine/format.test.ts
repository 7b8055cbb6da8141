/*
 * Documents are packed from a description and a CSV, or put together entry by entry as another
 * tool might do, and then opened. Wrong input must be refused with a message that says where the
 * mistake is, by the packer and again by the app for archives that didn't come from it. Size
 * limits are tested with input just beyond them. At the end, seeded random damage is done to whole
 * archives and to tables, and a healthy report in the same engine must survive it.
 */
import {
  batchType,
  Column,
  columnFromArray,
  type DataType,
  dateDay,
  dictionary,
  float64,
  int8,
  int16,
  int32,
  tableFromColumns,
  tableToIPC,
  uint8,
  utf8,
} from '@uwdata/flechette';
import type { DescriptionSource } from 'engine/format/description';
import { packDocument } from 'engine/format/pack';
import { range } from 'es-toolkit';
import { strToU8, unzipSync, type Zippable, zipSync } from 'fflate';
import { GRID_BY_DATE, packFixture, SHOP_CSV, shop } from 'support/document-fixtures';
import { describe, expect, test } from 'vitest';
import { Chance } from '../../../samples/business/chance';
import { packSample, SAMPLES } from '../../../samples/catalog';
import { open, TestEngine } from './harness';

const { description } = shop();
const HEADER = SHOP_CSV.split('\n')[0];
/**
 * The shop has seven fields, so the added one is at index 7, as a message below says.
 */
const withField = (field: object) => ({ fields: [...description.fields, field] });
/**
 * The new object replaces those of the shop, and the columns with them, since the old ones would
 * refer to objects that are gone.
 */
const withObject = (object: object) => ({ dataObjects: [{ id: 'it', ...object }], columns: ['it'] });
/**
 * Entries given here replace those of the same name. Zipping again computes new checksums, so a
 * bad entry reaches its own parser and isn't stopped at the archive.
 */
const repacked = (entries: Zippable, bytes = packFixture(shop())) => zipSync({ ...unzipSync(bytes), ...entries });

describe('packing', () => {
  // Each case changes the valid description in one place and gives a part of the message. Besides
  // naming the spot, several messages must offer the remedy: the right key for "datatype", or the
  // field's id where its name or another case of letters was written.
  test.each<[object, string]>([
    [{ colums: [] }, 'document.json, at colums: there is no such key'],
    [{ title: undefined }, 'at title'],
    [{ hierarchy: ['country'] }, 'hierarchy: there is no field "country"'],
    [{ columns: ['profit'] }, 'columns: there is no data object or field "profit"'],
    [{ dateCreated: '2025-02-30' }, 'dateCreated: "2025-02-30" is not a date'],
    [{ dashboard: [{ id: 'sales', colspan: 2 }] }, 'at dashboard.0.colspan of "sales": there is no such key'],
    [{ viewType: 'KIRVO' }, 'at least one COMPARE_CHART'],
    [{ viewType: 'GRID' }, 'at viewType: "GRID" is none of ROVEN, STRAVEL, GRAVO, DORVAN, KIRVO'],
    [withField({ id: 'mid', name: '', of: 'sales', aggregation: 'median' }), 'at fields.7.aggregation of "mid"'],
    [withField({ id: 'all', name: '', of: 'store', aggregation: 'sum' }), 'field "all": a STRING field has no sum'],
    [withField({ id: 'sales', name: '' }), 'field "sales": the id is used twice'],
    [withField({ id: 'fee', name: '', datatype: 'NUMBER' }), 'of "fee": there is no such key; write "dataType"'],
    [withField({ id: 'share', name: '', of: 'sales', per: 'store' }), '"store" is not a number'],
    [{ ...withField({ id: 'fee', name: 'Total Fee' }), columns: ['Total Fee'] }, `write the field's id, "fee"`],
    [{ hierarchy: ['STORE'] }, `write the field's id, "store"`],
    [withField({ id: '12', name: '' }), 'an id is a letter'],
    [withField({ id: 'constructor', name: '' }), 'this id is reserved'],
    [
      withObject({ type: 'COMPARISON', measures: ['sales'] }),
      'data object "it": "measures" has 1 entry, where it takes 2, or 1 and "comparison.targetValue"',
    ],
    [withObject({ type: 'CHART', chartType: 'PIE_CHART', measures: ['store'] }), '"store" is not a number'],
    [withObject({ type: 'SINGLE_VALUE', measures: ['sales'] }), 'has the id of its field'],
  ])('refuses %j', (changes, message) => {
    expect(() => packDocument({ ...description, ...changes }, SHOP_CSV)).toThrow(message);
  });

  test.each([
    ['region,store', 'data.csv: the header has no column "month"'],
    [`${HEADER}\n"Two\nlines",a,2025-01-01,Tea,1,2,Ada\nNorth,Oslo`, 'line 4 has 2 cells, but the header has 7'],
    [`${HEADER}\nNorth,Oslo,2025-01-01,Tea,0x10,2,Ada`, 'line 2, column "sales": "0x10" is not a number'],
    [`${HEADER}\nNorth,Oslo,2025-01-01,Tea,#DIV/0!,2,Ada`, 'a missing value is an empty cell'],
    [`${HEADER}\nNorth,Oslo,2025-01-01,Tea,Unit 5,2,Ada`, 'a column of texts has "dataType": "STRING"'],
    [`${HEADER}\nNorth,Oslo,2025-01-01,Tea,35%,2,Ada`, /0\.35 for 35%$/],
    ['', 'it is empty; write the names'],
    [`${HEADER}\nNorth,Oslo,1/2/25,Tea,1,2,Ada`, '"1/2/25" is not a date'],
    [`${HEADER}\nNorth,Oslo,20250102,Tea,1,2,Ada`, '"20250102" is not a date'],
    [`${HEADER}\nNorth,Oslo,12,Tea,1,2,Ada`, '"12" is not a date'],
    [`${HEADER}\nNorth,Oslo,1735689600000,Tea,1,2,Ada`, '"1735689600000" is not a date'],
    [SHOP_CSV.replace(`${HEADER}\n`, ''), 'line 1 has values, where it should have the names'],
    [HEADER.replaceAll(',', ';'), 'cells are separated by commas'],
    [`${HEADER},sales`, 'the column "sales" twice'],
    [`${HEADER}\nNorth,"Oslo,2025-01-01,Tea,1,2,Ada`, 'line 2 has a quote that is not closed'],
  ])('refuses the CSV %j', (csv, message) => {
    expect(() => packDocument(description, csv)).toThrow(message);
  });

  test('reads a spreadsheet’s CSV: byte order mark, CRLF, quotes, spaces, extra columns and local dates', async () => {
    const fields: DescriptionSource['fields'] = [
      { id: 'note', name: 'Note', column: 'The Note' },
      { id: 'day', name: 'Day', dataType: 'DATE', timeZone: '+0200' },
    ];
    // A cell loses the spaces around it but keeps the line break and the doubled quotes inside its
    // quotes. The blank line is no row, and the unused column is passed over.
    const csv = '\uFEFFday,unused, The Note\r\n1970-01-02,x, "a, ""b""\r\nç" \r\n\r\n1970-01-01T00:00Z,x, ';
    const report = await open({
      description: { title: '', viewType: 'GRAVO', fields, hierarchy: ['day', 'note'] },
      csv,
    });
    // January 2 at +0200 begins at 22:00 UTC of the day before, hence 22 * 3600, while the other
    // date brings its own zone and stays 0. Its note is a mere space, so it counts as missing and
    // day 0 has no node below it.
    expect(await report.titles()).toEqual([0, 22 * 3600, 'a, "b"\r\nç']);
  });
});

describe('opening', () => {
  test('reads an Arrow file that another tool wrote, in an uncompressed archive', async () => {
    // The days are out of order, have a gap, and are split after the second row.
    const days = [new Date('2025-03-02'), null, new Date('2025-03-01')];
    const table = tableFromColumns({
      day: columnFromArray(days, dateDay(), { maxBatchRows: 2 }),
      visitors: columnFromArray([5, 7, null], int32(), { maxBatchRows: 2 }),
    });
    const arrow = tableToIPC(table, { format: 'file' }) ?? new Uint8Array();
    // Level 0 stores the entry without compression.
    const report = await open(repacked({ 'table.arrow': [arrow, { level: 0 }] }, packFixture(GRID_BY_DATE)));
    expect(await report.titles()).toEqual([Date.UTC(2025, 2, 1) / 1000, Date.UTC(2025, 2, 2) / 1000]);
    // The 7 visitors without a day are in the total of 12, although that row has no title among
    // the days.
    expect(await report.values('visitors')).toEqual([[12]]);
  });

  test.each<[string, DataType, DataType]>([
    ['plain doubles', float64(), float64()],
    ['dictionaries with few entries', dictionary(float64(), uint8()), dictionary(float64(), uint8())],
    ['a dictionary with signed indices, and integers', dictionary(float64(), int16()), int8()],
  ])('reads %s, with gaps', async (_, dayType, visitorsType) => {
    const [first, second] = [Date.UTC(2025, 2, 1) / 1000, Date.UTC(2025, 2, 2) / 1000];
    const table = tableFromColumns({
      day: columnFromArray([null, second, first, second], dayType),
      visitors: columnFromArray([1, null, 5, 7], visitorsType),
    });
    const arrow = tableToIPC(table, { format: 'stream' }) ?? new Uint8Array();
    const report = await open(repacked({ 'table.arrow': arrow }, packFixture(GRID_BY_DATE)));
    expect(await report.titles()).toEqual([first, second]);
    // The first day has 5. The second has a gap and 7, which sum to 7, and the 1 belongs to no
    // day, so it must not turn up in either.
    expect(await Promise.all([first, second].map((day) => report.values('visitors', day)))).toEqual([[[5]], [[7]]]);
  });

  /** An archive whose directory misstates the size of document.json. */
  function claiming(size: number): Uint8Array<ArrayBuffer> {
    // zipSync's result is copied so that the bytes start at offset 0 of their buffer, as the view
    // below assumes.
    const bytes = new Uint8Array(zipSync({ 'document.json': new Uint8Array(2 ** 20) }));
    const view = new DataView(bytes.buffer);
    // The closing record of a ZIP without a comment is 22 bytes long and has the directory's
    // offset 6 bytes before the end. In the directory's first entry, the uncompressed size is at
    // byte 24.
    view.setUint32(view.getUint32(bytes.length - 6, true) + 24, size, true);
    return bytes;
  }
  // This is a valid table that has just one of the shop's columns.
  const otherTable = tableToIPC(tableFromColumns({ region: columnFromArray(['a'], utf8()) }), {}) ?? new Uint8Array();

  // The claimed size of 2 ** 31 is over the limit, so it is refused by what the directory says;
  // 100 is under the limit but contradicts the 2 ** 20 bytes that are there. For version 2 the
  // message must be about the version and not about the key "novelty", which this version doesn't
  // know.
  test.each<[string, Uint8Array<ArrayBuffer>]>([
    ['not a ZIP archive', new Uint8Array()],
    ['is cut short', packFixture(shop()).subarray(0, 500)],
    ['has no document.json', zipSync({ 'photo.jpg': new Uint8Array(9) })],
    ['document.json inflates beyond the limit of 16 MB', claiming(2 ** 31)],
    ['document.json is damaged', claiming(100)],
    ['document.json: ', repacked({ 'document.json': strToU8('{"title":') })],
    ['format version 2', repacked({ 'document.json': strToU8('{"formatVersion":2,"novelty":1}') })],
    ['table.arrow: there is no column "store"', repacked({ 'table.arrow': otherTable })],
    ['table.arrow: it is not in the Arrow format', repacked({ 'table.arrow': strToU8(SHOP_CSV) })],
  ])('fails with "%s"', async (message, bytes) => {
    await expect(open(bytes)).rejects.toThrow(message);
  });
});

describe('a document that would stall the app', () => {
  // 300 regions by 300 stores make 90,000 places in a chart with both as dimensions, though the
  // CSV has 300 rows. The limit thus can't be checked by counting rows.
  const members = range(300);
  const csv = [HEADER, ...members.map((n) => `Region ${n},Store ${n},2025-01-01,Tea,1,1,Ada`)].join('\n');
  const chart = { type: 'CHART', chartType: 'LINE_CHART', dimensions: ['region', 'store'], measures: ['sales'] };
  const large = { ...description, ...withObject(chart), columns: ['sales'], dashboard: ['it'] };

  test('is refused by the packer, and by the app when another tool made it', async () => {
    const message = '90,000 values in "it" are too many for a device; the most is 50,000';
    expect(() => packDocument(large, csv)).toThrow(message);
    // The packer won't make this archive, so the description is swapped into one that it accepted.
    // That leaves the refusal to the check at opening.
    const foreign = repacked({ 'document.json': strToU8(JSON.stringify(large)) }, packDocument(description, csv));
    await expect(open(foreign)).rejects.toThrow(message);
  });

  /** A column of one row. */
  function withEntries(count: number): Column<unknown> {
    const texts = utf8();
    const type = dictionary(texts, uint8());
    // The single row has index 0, so one byte per index is enough however many entries the
    // dictionary has.
    const rows = { length: 1, nullCount: 0, type, validity: new Uint8Array(), values: new Uint8Array(1) };
    // The entries are all the same text; the limit applies to their number, before they are
    // compared.
    const entries = columnFromArray(new Array(count).fill('North'), texts);
    return new Column([new (batchType(type))(rows).setDictionary(entries)]);
  }

  test.each([
    ['20,000,001 rows', columnFromArray(new Int8Array(20_000_001), int8())],
    ['2,000,001 different values', withEntries(2_000_001)],
  ])('is refused for %s before they are read', async (many, region) => {
    const fields = [{ id: 'region', name: 'Region' }];
    // A small valid document supplies the description, and its table is then exchanged for the
    // huge one.
    const regions = packDocument({ title: 'Regions', viewType: 'ROVEN', fields }, 'region\nNorth');
    const arrow = tableToIPC(tableFromColumns({ region }), { format: 'stream' }) ?? new Uint8Array();
    await expect(open(repacked({ 'table.arrow': arrow }, regions))).rejects.toThrow(`${many} are too many`);
  });

  test('is refused for a description that the app would not read', () => {
    // The summary alone fills 16 MB, and the rest of the description pushes it over; the message
    // rounds the size up to 17.
    const summary = 'x'.repeat(16 * 2 ** 20);
    expect(() => packDocument({ ...description, summary }, SHOP_CSV)).toThrow('17 MB of document.json are too many');
  });

  test('is refused for a description that is all brackets before it is parsed', async () => {
    // The brackets are never closed, so a parser would report bad JSON. The expected message is
    // about their number, which shows that the count comes first.
    const bytes = repacked({ 'document.json': strToU8('['.repeat(1_000_001)) });
    await expect(open(bytes)).rejects.toThrow('1,000,001 values in document.json are too many');
  });

  test('is refused for a text that no view has room for', () => {
    // The spaces are between two words, where trimming the cell doesn't shorten it.
    const endless = `North${' '.repeat(300_000)}east,Oslo,2025-01-01,Tea,1,1,Ada`;
    expect(() => packDocument(description, `${HEADER}\n${endless}`)).toThrow('characters in a text of "region"');
  });
});

describe('damaged copies', { timeout: 120_000 }, () => {
  // Makes a copy that is cut short in about one of ten cases and otherwise has a run of up to 40
  // bytes overwritten. The original must stay untouched, since further copies are made from it.
  // With a fixed seed the same copies come out on each run, so the order of the draws matters.
  function damage(chance: Chance, original: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> {
    const anywhere = () => Math.floor(chance.between(0, original.length));
    if (chance.happens(0.1)) return original.slice(0, anywhere());
    const bytes = original.slice();
    // The structure is at the two ends.
    const near = Math.floor(chance.between(0, 200));
    // Of the four candidates, one is within 200 bytes of the start, one within 200 of the end, and
    // two are anywhere.
    const at = chance.pick([near, bytes.length - 1 - near, anywhere(), anywhere()]);
    // A typed array takes a fill value modulo 256, so a position can serve as a random byte, and
    // it clamps an end that lies beyond the last byte.
    return bytes.fill(chance.pick([0, 0x7f, 0x80, 0xff, anywhere()]), at, at + chance.pick([1, 1, 4, 40]));
  }

  /** Opens each copy beside a healthy report, and asks those that open for everything. */
  async function outcomes(copies: Uint8Array<ArrayBuffer>[], dataObjects: string[]) {
    const engine = new TestEngine();
    const healthy = await engine.open(shop());
    const answers: string[] = [];
    for (const bytes of copies) {
      // A failed opening gives undefined here, and the copy is skipped below. Its message must
      // name the action and the path and then say something; another kind of error makes the
      // expectation throw and fails the test.
      const report = await engine.open(bytes).catch((error: Error) => {
        expect(error.message).toMatch(/^openReport: \/test\.zpx: \w/);
      });
      if (report)
        answers.push(JSON.stringify([await report.ask('document'), await report.ask('descendants', { dataObjects })]));
    }
    expect(await healthy.titles()).toHaveLength(6);
    return answers;
  }

  test('of a sample fail with a message, or give the same answers as the original', async () => {
    const chance = new Chance(1);
    const original = packSample(SAMPLES.KIRVO);
    // The original goes first, so the set has its answer, and a size of 1 means that no damaged
    // copy that opened told anything else. Fewer than 200 answers from 401 archives shows that the
    // damage does have an effect.
    const answers = await outcomes(
      [original, ...range(400).map(() => damage(chance, original))],
      ['netSales', 'KPI_TABLE'],
    );
    expect(answers.length).toBeLessThan(200);
    expect(new Set(answers).size).toBe(1);
  });

  test('of the table, in an archive with right checksums, fail with a message or answer', async () => {
    const chance = new Chance(2);
    const original = packFixture(shop());
    const table = unzipSync(original)['table.arrow'];
    // The damaged table is zipped with a fresh checksum, so the archive can't give it away and the
    // table's decoder has to cope. A changed value can be a plausible one, which is why the
    // answers aren't compared with the original's here.
    const copies = range(1000).map(() => repacked({ 'table.arrow': damage(chance, table) }, original));
    const { length } = await outcomes(copies, ['sales', 'trend']);
    expect(length).toBeGreaterThan(0);
    // Some copies must open and some must fail; otherwise the damage would have tested just one of
    // the two outcomes.
    expect(length).toBeLessThan(copies.length);
  });
});
