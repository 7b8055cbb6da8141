// Runs the benchmarks and prints one table; fails if a limit is missed. `npm run bench -- engine` runs just those named.
import { readdirSync } from 'node:fs';
import { Workbench } from './context';
import type { Benchmark, Figure } from './figure';

const ENDING = '.bench.ts';

const show = (value: number) => value.toLocaleString('en', { maximumSignificantDigits: 3 });
/**
 * With a baseline, the limit applies to the ratio: 30 ms beside 20 ms is judged as 1.5, not as 30.
 */
const judged = ({ value, baseline }: Figure) => (baseline ? value / baseline.value : value);
/**
 * The comparison is negated so that NaN, as from 0 / 0, counts as missed. A value equal to its
 * limit meets it.
 */
const isMissed = (figure: Figure) => figure.limit !== undefined && !(judged(figure) <= figure.limit);

function toRow(figure: Figure): string[] {
  const { title, unit, value, baseline, limit } = figure;
  const amount = (number: number) => (unit === 'count' ? show(number) : `${show(number)} ${unit}`);
  return [
    title,
    amount(value),
    baseline ? `${baseline.title}: ${amount(baseline.value)}` : '',
    baseline ? show(judged(figure)) : '',
    limit === undefined ? '' : `${show(limit)} ${isMissed(figure) ? 'MISSED' : 'met'}`,
  ];
}

function printTable(figures: Figure[]): void {
  const rows = [['Figure', 'Measured', 'Beside', 'Ratio', 'Limit'], ...figures.map(toRow)];
  const widths = rows[0].map((_, column) => Math.max(...rows.map((row) => row[column].length)));
  const rule = widths.map((width) => '-'.repeat(width));
  const line = (row: string[]) => `| ${row.map((cell, column) => cell.padEnd(widths[column])).join(' | ')} |`;
  console.log(`\n${rows.toSpliced(1, 0, rule).map(line).join('\n')}`);
}

function report(name: string, news: string): void {
  // Reads the milliseconds since the process started as a date just after the epoch and keeps
  // minutes and seconds, so 65,000 becomes 01:05. It starts again from 00:00 after an hour.
  const clock = new Date(performance.now()).toISOString().slice('1970-01-01T00:'.length, -'.000Z'.length);
  console.log(`${clock}  ${name}: ${news}`);
}

const known = readdirSync(new URL('.', import.meta.url))
  .filter((file) => file.endsWith(ENDING))
  .map((file) => file.slice(0, -ENDING.length));
const asked = process.argv.length > 2 ? process.argv.slice(2) : known;
/**
 * A misspelt name stops the run here, before any benchmark is loaded or started.
 */
const unknown = asked.filter((name) => !known.includes(name));
if (unknown.length > 0) throw new Error(`There is no benchmark "${unknown[0]}". There are: ${known.join(', ')}.`);

const benchmarks = new Map<string, Benchmark>();
// The modules are loaded before anything runs, because the kind that each exports decides when its
// turn comes.
for (const name of asked) benchmarks.set(name, await import(new URL(name + ENDING, import.meta.url).href));
const namesOf = (kind: Benchmark['kind']) => asked.filter((name) => benchmarks.get(name)?.kind === kind);

const workbench = new Workbench();
const figures = new Map<string, Figure[]>();

/** A benchmark that breaks fails the run, but does not cost it the other figures. */
async function run(name: string): Promise<void> {
  report(name, 'started');
  const context = workbench.createContext((news) => report(name, news));
  try {
    // An entry is made only when measuring succeeds. A name without one is listed as not measured
    // at the end.
    figures.set(name, (await benchmarks.get(name)?.measure(context)) ?? []);
    report(name, 'done');
  } catch (error) {
    report(name, 'FAILED');
    console.error(error);
  } finally {
    await context.close();
  }
}

async function runInTurn(names: string[]): Promise<void> {
  for (const name of names) await run(name);
}

// Counts run all at once, beside the ratios, which go one by one. Clock benchmarks wait until both
// groups have ended, so that no other benchmark competes with them for the processor.
await Promise.all([...namesOf('count').map(run), runInTurn(namesOf('ratio'))]);
await runInTurn(namesOf('clock'));
await workbench.close();

/**
 * Follows the order in which the names were asked for, not the order in which they finished.
 */
const all = asked.flatMap((name) => figures.get(name) ?? []);
const problems = [
  ...all.filter(isMissed).map(({ title }) => `Missed: ${title}`),
  ...asked.filter((name) => !figures.has(name)).map((name) => `Not measured: ${name}`),
];
printTable(all);
console.log(`\n${problems.join('\n') || 'Every limit is met.'}`);
// Setting the code instead of exiting at once lets pending output be written.
process.exitCode = problems.length > 0 ? 1 : 0;
