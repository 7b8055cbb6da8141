import { accountOf, authorize, portalsOf } from '../access';
import { type Call, json, type Reply, refuse } from '../http';
import type { Route, Site } from '../site';

const DOCUMENTS = '/api/2/accounts/:accountUid/documents';

function issueToken({ fields }: Call, site: Site): Reply {
  const user = site.directory.verify(fields.get('username') ?? '', fields.get('password') ?? '');
  if (!user) refuse(400, 'invalid_grant', 'The user name or the password is wrong.');
  return json({ access_token: site.accessTokens.issue({ user, deviceUID: '' }) });
}

function listDocuments(call: Call, site: Site): Reply {
  const portals = portalsOf(site, accountOf(call, authorize(call, site).user)).map(({ uid }) => uid);
  const query = call.fields.get('q')?.toLowerCase() ?? '';
  const documents = [...site.catalog.documents.values()]
    .filter(({ portal, title }) => portals.includes(portal) && title.toLowerCase().includes(query))
    .map(({ uid, title, viewType }) => ({ uid, title, viewType }));
  return json({ documents });
}

async function receiveSource(call: Call, site: Site): Promise<Reply> {
  accountOf(call, authorize(call, site).user);
  const headers = { 'Content-Type': call.headers['content-type'] ?? '' };
  const form = await new Response(new Uint8Array(call.body), { headers }).formData().catch(() => undefined);
  const file = form?.get('source_file');
  if (!(file instanceof File)) refuse(400, 'invalid_request', 'The form holds no source file.');
  return json({ source_file: { uid: site.sourceFiles.issue(file), name: file.name, size: file.size } });
}

/** The little that this server offers the publishing side: a sign-in, the list of documents, and uploads. */
export const PUBLISHING_ROUTES: Route[] = [
  { methods: ['POST'], path: '/api/2/publisher_token', answer: issueToken },
  { methods: ['GET'], path: DOCUMENTS, answer: listDocuments },
  { methods: ['POST'], path: `${DOCUMENTS}/source_files/`, answer: receiveSource },
];
