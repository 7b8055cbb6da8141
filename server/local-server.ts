import { AnalyticsServer } from './analytics-server';
import { publishFolder, publishSamples } from './documents';
import { V1 } from './site';

/** The server that runs beside the app, set up from the environment. It shares the app's deployment settings. */
export async function createLocalServer(env: Record<string, string | undefined>): Promise<AnalyticsServer> {
  const server = new AnalyticsServer({
    password: env.SERVER_PASSWORD,
    clientID: env.VITE_CLIENT_ID,
    clientSecret: env.VITE_CLIENT_SECRET,
    productDomain: env.VITE_PRODUCT_DOMAIN,
  });
  if (env.DOCUMENTS) for (const complaint of await publishFolder(server, env.DOCUMENTS)) console.warn(complaint);
  else await publishSamples(server);
  return server;
}

/** What somebody needs to know to sign in. */
export function signInHelp({ site: { directory } }: AnalyticsServer, origin: string): string {
  return [
    'To sign in to the local analytics server, add an account with',
    `  Server     ${origin}   (or ${origin}${V1} for API version 1)`,
    `  User name  ${directory.users.map(({ uid }) => uid).join(' or ')}`,
    `  Password   ${directory.password}`,
  ].join('\n');
}
