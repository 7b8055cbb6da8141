import { authorize, identify, refuseDevice } from '../access';
import { type Call, json, type Reply } from '../http';
import { deviceKey, type Route, type Site, V1 } from '../site';

/** The caller of the user resource. It still answers a locked or blocked device, which learns the verdict there. */
export function profileOf(call: Call, site: Site) {
  const grant = identify(call, site);
  const verdict = site.switches.device;
  if (verdict === 'wipe') refuseDevice(call, site, grant.user);
  const title = site.deviceTitles.get(deviceKey(grant));
  return { user: grant.user, device: { title, lockdown: verdict === 'locked', blocked: verdict === 'blocked' } };
}

function registerDevice(call: Call, site: Site): Reply {
  const title = call.fields.get('title') || 'Device';
  site.deviceTitles.set(deviceKey(authorize(call, site)), title);
  return json({ device: { title } });
}

function confirmWipe(call: Call, site: Site): Reply {
  const grant = identify(call, site);
  site.deviceTitles.delete(deviceKey(grant));
  if (site.switches.device === 'blocked') refuseDevice(call, site, grant.user);
  if (site.switches.device === 'wipe') site.switches.device = 'allowed';
  return json({});
}

/** The device resource, which is the same in both API versions. */
export const DEVICE_ROUTES: Route[] = ['/api/2/device', `${V1}/api/1/device`].flatMap((path) => [
  { methods: ['POST'], path, answer: registerDevice },
  { methods: ['DELETE'], path, answer: confirmWipe },
]);
