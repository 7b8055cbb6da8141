// Builds the app and serves it, together with the local analytics server.
import { execSync } from 'node:child_process';
import { loadEnv } from 'vite';
import { createLocalServer, signInHelp } from '../server/local-server';
import { serveApp } from './serve';

execSync('npm run --silent build -- --logLevel warn', { stdio: 'inherit' });

const port = Number(process.env.PORT ?? 4173);
const origin = `http://127.0.0.1:${port}`;
const server = await createLocalServer(loadEnv('production', process.cwd(), ''));
await serveApp(server.middleware, port);
console.log(`Orlani is running at ${origin}/
The hosted client, for desktop browsers, is at ${origin}/chrome/client

${signInHelp(server, origin)}`);
