// Folders and files that are sent from other addresses than the one that was asked.
import { type Call, json, type Reply, redirect, refuse } from '../http';
import type { Route, Site } from '../site';

const PATH = '/moved/';

/** Has a route lead to its answer, if the server is to redirect. */
export function movable(answer: Route['answer']): Route['answer'] {
  return async (call, site) => {
    const { redirects } = site.switches;
    if (!redirects || redirects.origin === call.origin) return answer(call, site);
    const { status, strangers, origin = call.origin, login = '' } = redirects;
    if (strangers === 'alike') return { status, headers: { Location: origin + call.url } };
    if (!call.fields.has('access_token')) {
      if (strangers === 'signIn') return redirect(`${login}${site.base}/sign-in`);
      if (strangers === 'told') return json({ error: 'invalid_token' });
      refuse(401, 'invalid_token', 'The access token is missing.');
    }
    const reply = await answer(call, site);
    if (reply?.status !== 200) return reply;
    return { status, headers: { Location: origin + site.base + PATH + site.moved.issue(reply) } };
  };
}

/** Each address is good for one request, and needs no token. */
function fetchMoved(call: Call, site: Site): Reply {
  return site.moved.redeem(call.fields.get('ticket')) ?? refuse(404, 'not_found', 'Nothing lies here any more.');
}

export const MOVED_ROUTES: Route[] = [{ methods: ['GET', 'POST'], path: `${PATH}:ticket`, answer: fetchMoved }];
