/*
 * Serves the publishing side: a password is traded for an access token, and the other handlers
 * authorize the call before they touch anything. Documents are found through the catalog, and
 * design parts are kept on the document object itself, so a write is seen by the next read.
 * Uploaded files are held under an issued uid that the reply hands back.
 */
import { randomUUID } from 'node:crypto';
import { accountOf, authorize, documentFor, portalsOf } from '../access';
import type { PublishedDocument } from '../catalog';
import { type Call, json, parseJson, type Reply, refuse } from '../http';
import type { Route, Site } from '../site';

const DOCUMENTS = '/api/2/accounts/:accountUid/documents';

function issueToken({ fields }: Call, site: Site): Reply {
  const user = site.directory.verify(fields.get('username') ?? '', fields.get('password') ?? '');
  if (!user) refuse(400, 'invalid_grant', 'The user name or the password is wrong.');
  return json({ access_token: site.accessTokens.issue({ user, deviceUID: '' }) });
}

/**
 * Searches just the portals that portalsOf gives for the named account. Both sides are lowercased,
 * so a query of "SALES" finds "Sales 2024".
 */
function listDocuments(call: Call, site: Site): Reply {
  const portals = portalsOf(site, accountOf(call, authorize(call, site).user)).map(({ uid }) => uid);
  const query = call.fields.get('q')?.toLowerCase() ?? '';
  const documents = [...site.catalog.documents.values()]
    .filter(({ portal, title }) => portals.includes(portal) && title.toLowerCase().includes(query))
    .map(recordOf);
  return json({ documents });
}

function recordOf({ uid, title, viewType }: PublishedDocument) {
  return { uid, title, viewType };
}

/**
 * The uid defaults to the one in the address. A copy passes its own, because there the original is
 * named in the JSON body.
 */
function documentToDesign(call: Call, site: Site, uid = call.fields.get('documentUid')): PublishedDocument {
  authorize(call, site);
  return documentFor(call, site, uid);
}

/**
 * Without a contentType the reply is the document's short record. With one it is that design part,
 * or an empty object if the part was never written.
 */
function readDesign(call: Call, site: Site): Reply {
  const document = documentToDesign(call, site);
  const part = call.fields.get('contentType');
  return json(part ? (document.design?.[part] ?? {}) : recordOf(document));
}

async function writeDesign(call: Call, site: Site): Promise<Reply> {
  const document = documentToDesign(call, site);
  const part = call.fields.get('contentType') ?? refuse(400, 'invalid_request', 'Name the kind of content.');
  const content = parseJson(call.fields.get('content') ?? '');
  // "publish" is a command and not a part: it has the catalog revise the document and stores no
  // content. Any other part goes into a new design object beside the existing ones. Replacing the
  // object matters, since a copied document shares its original's design until one of them is
  // written.
  if (part === 'publish') await site.catalog.revise(document.uid);
  else document.design = { ...document.design, [part]: content };
  return json({ updated: Date.now() });
}

function copyDocument(call: Call, site: Site): Reply {
  // Object() turns a missing content into an empty object, so the destructuring cannot throw.
  const { title, document: original } = Object(call.json.content);
  const document = documentToDesign(call, site, original);
  // A shallow copy: the portal, bytes and design come from the original, while the new uid keeps
  // the two apart in the catalog.
  const copy = { ...document, uid: randomUUID(), title: String(title), modifiedAt: Date.now() };
  site.catalog.publish(copy);
  return json({ ...recordOf(copy), creator: authorize(call, site).user.uid });
}

async function receiveSource(call: Call, site: Site): Promise<Reply> {
  accountOf(call, authorize(call, site).user);
  const headers = { 'Content-Type': call.headers['content-type'] ?? '' };
  // Response does the multipart parsing and needs the caller's Content-Type for the boundary. A
  // body that cannot be parsed becomes undefined and meets the same 400 as a missing file.
  const form = await new Response(new Uint8Array(call.body), { headers }).formData().catch(() => undefined);
  const file = form?.get('source_file');
  if (!(file instanceof File)) refuse(400, 'invalid_request', 'The form holds no source file.');
  return json({ source_file: { uid: site.sourceFiles.issue(file), name: file.name, size: file.size } });
}

/** The little that this server offers the publishing side: a sign-in, documents and their designs, and uploads. */
export const PUBLISHING_ROUTES: Route[] = [
  { methods: ['POST'], path: '/api/2/publisher_token', answer: issueToken },
  { methods: ['GET'], path: DOCUMENTS, answer: listDocuments },
  { methods: ['POST'], path: DOCUMENTS, answer: copyDocument },
  { methods: ['GET'], path: `${DOCUMENTS}/:documentUid`, answer: readDesign },
  { methods: ['PUT'], path: `${DOCUMENTS}/:documentUid`, answer: writeDesign },
  { methods: ['POST'], path: `${DOCUMENTS}/source_files/`, answer: receiveSource },
];
