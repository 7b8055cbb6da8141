import { loadEnv, type Plugin } from 'vite';
import { HOST, leadToOrigin } from './one-origin.ts';

/** Puts the local analytics server on the development server's origin. */
export function serverPlugin(): Plugin {
  return {
    name: 'analytics-server',
    // Tests start servers of their own.
    apply: (_config, { command, mode }) => command === 'serve' && mode !== 'test',
    configureServer(vite) {
      // Loaded through Vite, which knows the import roots of the engine code that reads the documents.
      async function start() {
        const { createLocalServer, signInHelp } = await vite.ssrLoadModule('/server/local-server.ts');
        const server = await createLocalServer(loadEnv(vite.config.mode, vite.config.root, ''));
        vite.config.logger.info(signInHelp(server, `http://${HOST}:${vite.config.server.port}`));
        return server;
      }
      const starting = new Promise((resolve) => vite.httpServer?.once('listening', resolve))
        .then(start)
        .catch((error) => vite.config.logger.error(`The analytics server did not start: ${error}`));

      if (vite.config.server.host === HOST) vite.middlewares.use(leadToOrigin);
      vite.middlewares.use(async (request, response, next) => {
        const server = await starting;
        if (server) server.middleware(request, response, next);
        else next();
      });
    },
  };
}
