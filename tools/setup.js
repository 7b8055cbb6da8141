// Installs what a fresh clone lacks. Plain JavaScript, because it runs before any package is there.
import { spawnSync } from 'node:child_process';
import { existsSync, statSync } from 'node:fs';
import { findChromium } from './chromium.js';

const INSTALL_RECORD = 'node_modules/.package-lock.json';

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

async function installBrowser() {
  const { chromium } = await import('playwright');
  if (findChromium() || existsSync(chromium.executablePath())) return;

  const canUseApt = process.getuid?.() === 0 && existsSync('/usr/bin/apt-get');
  const command = canUseApt
    ? 'apt-get update -qq && DEBIAN_FRONTEND=noninteractive apt-get install -y -qq chromium-headless-shell'
    : 'npx playwright install chromium';
  if (!run(command)) {
    fail('Chromium is needed. Install it (on Debian: sudo apt-get install chromium) or set CHROMIUM_PATH.');
  }
}

installPackages();
if (process.argv.includes('--browser')) await installBrowser();
