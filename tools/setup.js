// Installs what a fresh clone lacks. Plain JavaScript, because it runs before any package is there.
import { spawnSync } from 'node:child_process';
import { existsSync, statSync } from 'node:fs';
import { findChromium } from './chromium.js';

const INSTALL_RECORD = 'node_modules/.package-lock.json';
/** The browser, and the typeface in which Android shows the app. */
const DEBIAN_PACKAGES = 'chromium-headless-shell fonts-roboto-unhinted';

const run = (command) => spawnSync(command, { shell: true, stdio: 'inherit' }).status === 0;

function fail(message) {
  console.error(message);
  process.exit(1);
}

function installPackages() {
  const current =
    existsSync(INSTALL_RECORD) && statSync(INSTALL_RECORD).mtimeMs >= statSync('package-lock.json').mtimeMs;
  if (!current && !run('npm ci --include=dev')) fail('The packages could not be installed.');
}

/** Debian has a package. Other systems, Ubuntu among them, have none and get Playwright's own build. */
function browserInstallers() {
  const canUseApt = process.getuid?.() === 0 && existsSync('/usr/bin/apt-get');
  if (!canUseApt) return ['npx playwright install chromium'];
  return [
    `apt-get update -qq && DEBIAN_FRONTEND=noninteractive apt-get install -y -qq ${DEBIAN_PACKAGES}`,
    'npx playwright install --with-deps chromium',
  ];
}

async function installBrowser() {
  const named = process.env.CHROMIUM_PATH;
  if (named && !existsSync(named)) fail(`CHROMIUM_PATH names ${named}, but there is no such file.`);

  const { chromium } = await import('playwright');
  const isInstalled = () => Boolean(findChromium()) || existsSync(chromium.executablePath());
  if (isInstalled()) return;

  console.log('The tests need Chromium. Installing it.');
  if (!browserInstallers().some((command) => run(command) && isInstalled())) {
    fail('Chromium is needed. Install it (on Debian: sudo apt-get install chromium) or set CHROMIUM_PATH.');
  }
}

installPackages();
if (process.argv.includes('--browser')) await installBrowser();
