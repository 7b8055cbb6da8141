// Builds the app and serves it, together with the local analytics server.
import { execSync } from 'node:child_process';
import { loadEnv } from 'vite';
import { createLocalServer, signInHelp } from '../server/local-server';
import { serveApp } from './serve';

const port = Number(process.env.PORT ?? 4173);
const origin = `http://127.0.0.1:${port}`;
const settings = loadEnv('production', process.cwd(), '');

// Unless the settings name real ones, the local server stands in for the two cloud servers as well.
const env = { VITE_NORTH_AMERICA_URL: origin, VITE_EUROPE_URL: origin, ...settings };
execSync('npm run --silent build -- --logLevel warn', { stdio: 'inherit', env });

const server = await createLocalServer(settings);
await serveApp(server.middleware, port);
console.log(`Orlani is running at ${origin}/
The hosted client, for desktop browsers, is at ${origin}/chrome/client

${signInHelp(server, origin)}`);
