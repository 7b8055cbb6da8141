import { type Connect, type PreviewServer, preview } from 'vite';
import { HOST, leadToOrigin } from './one-origin';

/** Serves the built app on 127.0.0.1, with an analytics server on the same origin. Port 0 takes any free one. */
export function serveApp(analytics: Connect.NextHandleFunction, port: number, outDir = 'dist'): Promise<PreviewServer> {
  return preview({
    configFile: false,
    appType: 'mpa',
    build: { outDir },
    plugins: [
      {
        name: 'analytics-server',
        configurePreviewServer: ({ middlewares }) => void middlewares.use(leadToOrigin).use(analytics),
      },
    ],
    preview: { host: HOST, port, strictPort: true },
  });
}
