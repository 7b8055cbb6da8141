// Builds the app and serves it, together with the local analytics server.
import { execSync } from 'node:child_process';
import { once } from 'node:events';
import { createServer } from 'node:net';
import { messageOf } from 'engine/validate';
import { loadEnv } from 'vite';
import { createLocalServer, signInHelp } from '../server/local-server';
import { HOST } from './one-origin';
import { serveApp } from './serve';

const port = Number(process.env.PORT ?? 4173);
const origin = `http://${HOST}:${port}`;

/** Ends the process if nothing can be served at the port. Building first would waste the time. */
async function checkPort(): Promise<void> {
  const probe = createServer();
  try {
    await once(probe.listen(port, HOST), 'listening');
    probe.close();
  } catch (error) {
    const reason = messageOf(error);
    const fault = reason.includes('EADDRINUSE') ? 'is taken' : `cannot be used: ${reason}`;
    console.error(`Port ${process.env.PORT ?? port} ${fault}\nChoose another, as in "PORT=8080 npm start".`);
    process.exit(1);
  }
}

await checkPort();
const settings = loadEnv('production', process.cwd(), '');

// Unless the settings name real ones, the local server stands in for the two cloud servers as well.
const env = { VITE_NORTH_AMERICA_URL: origin, VITE_EUROPE_URL: origin, ...settings };
console.log('Building the app. This takes about half a minute.');
execSync('npm run --silent build -- --logLevel warn', { stdio: 'inherit', env });

const server = await createLocalServer(settings);
await serveApp(server.middleware, port);
console.log(`Orlani is running at ${origin}/
The hosted client, for desktop browsers, is at ${origin}/chrome/client

${signInHelp(server, origin)}`);
