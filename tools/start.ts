// Builds the app and serves it.
import { execSync } from 'node:child_process';
import { preview } from 'vite';

execSync('npm run --silent build -- --logLevel warn', { stdio: 'inherit' });

const port = Number(process.env.PORT ?? 4173);
await preview({ preview: { host: '127.0.0.1', port, strictPort: true } });
console.log(`Orlani is running at http://127.0.0.1:${port}/`);
