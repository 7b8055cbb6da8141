import { DEVICE_ROUTES } from './routes/device';
import { HOSTED_CLIENT_ROUTES } from './routes/hosted-client';
import { MOVED_ROUTES } from './routes/moved';
import { PARAMETER_ROUTES } from './routes/parameters';
import { PUBLISHING_ROUTES } from './routes/publishing';
import { SIGN_IN_ROUTES } from './routes/sign-in';
import { THEME_ROUTES } from './routes/theme';
import { V1_ROUTES } from './routes/v1';
import { V2_ROUTES } from './routes/v2';
import type { Route } from './site';

/** Everything that the server answers. The first route that gives a reply wins. */
export const ROUTES: Route[] = [
  ...SIGN_IN_ROUTES,
  ...HOSTED_CLIENT_ROUTES,
  ...DEVICE_ROUTES,
  ...THEME_ROUTES,
  ...MOVED_ROUTES,
  ...PARAMETER_ROUTES,
  ...V1_ROUTES,
  ...V2_ROUTES,
  ...PUBLISHING_ROUTES,
];
