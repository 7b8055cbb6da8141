import { native } from 'platform/native';
import { Deployment } from 'qv/api/deployment';

/** What an account allows this app to do on this platform. */
export class Apps {
  uid = '';
  /** Whether documents may be shared. */
  email = false;
  print = false;
  screenshot = false;
  sms = false;
  create_event = false;

  /** Takes this platform's entry from the server's permissions, which are keyed by app, platform and domain. */
  fromObject(permissions: Readonly<Record<string, unknown>> | null | undefined): this {
    const wanted = `analytics.${native.device?.platform ?? 'chrome'}.${Deployment.productDomain}`.toLowerCase();
    const entry = Object.entries(permissions ?? {}).find(
      ([key, value]) => key.toLowerCase() === wanted && typeof value === 'object' && value !== null,
    );
    return Object.assign(this, entry?.[1]);
  }
}
