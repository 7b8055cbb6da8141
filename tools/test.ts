// Runs every check and ends with one line that counts the tests of all runners.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync, rmSync } from 'node:fs';

const UNIT_REPORT = 'test-results/unit.json';
const JOURNEY_REPORT = 'test-results/journeys.json';

interface Step {
  title: string;
  command: string;
  /** A step that runs tests says how many passed and failed. */
  count?: () => { passed: number; failed: number };
}

function readReport<T>(path: string): T | undefined {
  return existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')) : undefined;
}

const STEPS: Step[] = [
  { title: 'Build', command: 'npm run --silent build -- --logLevel warn' },
  { title: 'Types', command: 'npx tsc' },
  { title: 'Lint', command: 'npx biome check --error-on-warnings' },
  {
    title: 'Unit tests',
    command: `npx vitest run --silent=passed-only --reporter=default --reporter=json --outputFile=${UNIT_REPORT}`,
    count() {
      const report = readReport<{ numPassedTests: number; numFailedTests: number }>(UNIT_REPORT);
      return { passed: report?.numPassedTests ?? 0, failed: report?.numFailedTests ?? 0 };
    },
  },
  {
    title: 'Journeys',
    command: 'npx playwright test --reporter=list,json',
    count() {
      const report = readReport<{ stats: Record<'expected' | 'flaky' | 'unexpected', number> }>(JOURNEY_REPORT);
      const { expected = 0, flaky = 0, unexpected = 0 } = report?.stats ?? {};
      return { passed: expected + flaky, failed: unexpected };
    },
  },
];

rmSync('test-results', { recursive: true, force: true });
const env = { ...process.env, PLAYWRIGHT_JSON_OUTPUT_FILE: JOURNEY_REPORT };
const total = { passed: 0, failed: 0 };

for (const { title, command, count } of STEPS) {
  console.log(`\n── ${title} ──`);
  const succeeded = spawnSync(command, { shell: true, stdio: 'inherit', env }).status === 0;
  const { passed, failed } = count?.() ?? { passed: 0, failed: 0 };
  total.passed += passed;
  // A step can fail without a failing test: a type error, or a test file that does not load.
  total.failed += succeeded ? failed : Math.max(failed, 1);
}

console.log(`\n${total.passed} passed, ${total.failed} failed`);
process.exitCode = total.failed > 0 ? 1 : 0;
