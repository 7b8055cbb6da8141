import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

// The headless shell comes first: the full browser builds its own user interface anew for every test.
const COMMANDS = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

/** The browser named by `CHROMIUM_PATH`, else the first one on the PATH. */
export function findChromium() {
  const folders = (process.env.PATH ?? '').split(delimiter);
  const candidates = COMMANDS.flatMap((command) => folders.map((folder) => join(folder, command)));
  return process.env.CHROMIUM_PATH || candidates.find((path) => existsSync(path));
}

/** How tests and benchmarks start the browser. Without a path, Playwright takes its own build. */
export function launchOptions() {
  return {
    executablePath: findChromium(),
    // Compositing on an emulated GPU costs far more than without one. WebGL stays available.
    args: ['--disable-gpu', '--enable-unsafe-swiftshader', '--disable-background-networking'],
  };
}
