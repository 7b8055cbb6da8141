import { readdirSync, readFileSync, statSync } from 'node:fs';
import { basename, extname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { unpackDocument } from 'engine/format/pack';
import { compareValues } from 'engine/table/dimension';
import { readSource } from '../tools/pack/read-source';
import type { AnalyticsServer } from './analytics-server';
import type { Publication } from './catalog';
import { defaultChoices, generate } from './parameters';

const PACKED_SAMPLES = fileURLToPath(new URL('../public/samples', import.meta.url));
const REGIONAL_SALES = fileURLToPath(new URL('../samples/server/regional-sales', import.meta.url));
const EXTENSIONS = ['.zpx', '.zpt'];

/** The portal of this name is open to everybody. */
const PUBLIC_PORTAL = 'public';
/** The portal for documents that lie directly in the published folder. */
const LOOSE_PORTAL = { uid: 'documents', title: 'Documents' };

type Place = Pick<Publication, 'uid' | 'portal' | 'parent'>;

/** A document's title, view type and summary are read from its own bytes. */
async function describe(
  bytes: Uint8Array<ArrayBuffer>,
): Promise<Pick<Publication, 'title' | 'viewType' | 'summary' | 'bytes'>> {
  const { title, viewType, summary } = (await unpackDocument(bytes)).model.description;
  return { title, viewType, summary, bytes };
}

/** When the file was put where it is, or changed. It may bear an older date than the one that it has replaced. */
const placedAt = (file: string): number => statSync(file).ctimeMs;

async function publishFile(server: AnalyticsServer, file: string, place: Place): Promise<void> {
  const extension = extname(file) === '.zpt' ? 'zpt' : 'zpx';
  server.publish({ ...(await describe(readFileSync(file))), ...place, extension, modifiedAt: placedAt(file) });
}

/** Publishes the sample documents, which must have been generated, in three portals. */
export async function publishSamples(server: AnalyticsServer): Promise<void> {
  server.putPortal({ uid: 'sales', title: 'Sales' });
  server.putPortal({ uid: 'pharma', title: 'Pharma' });
  server.putPortal({ uid: PUBLIC_PORTAL, title: 'Public', isPublic: true });
  server.putFolder({ uid: 'stores', title: 'Stores', portal: 'sales' });
  server.putFolder({ uid: 'operations', title: 'Operations', portal: 'sales', parent: 'stores' });

  const places: Record<string, Place> = {
    'dorvan-sales-by-store.zpx': { uid: 'sales-by-store', portal: 'sales', parent: 'stores' },
    'stravel-retail-operations.zpx': { uid: 'retail-operations', portal: 'sales', parent: 'operations' },
    'kirvo-pharma-kpi-dashboard.zpx': { uid: 'pharma-kpis', portal: 'pharma' },
    'gravo-prescriber-info.zpx': { uid: 'prescribers', portal: 'pharma' },
    'roven-sales-overview.zpx': { uid: 'sales-overview', portal: PUBLIC_PORTAL },
  };
  for (const [name, place] of Object.entries(places)) await publishFile(server, join(PACKED_SAMPLES, name), place);

  const source = readSource(REGIONAL_SALES);
  const bytes = generate(source, defaultChoices(source));
  if (!bytes) throw new Error('The parameters of Regional Sales admit none of its data');
  const modifiedAt = placedAt(join(REGIONAL_SALES, 'data.csv'));
  server.publish({
    ...(await describe(bytes)),
    source,
    uid: 'regional-sales',
    portal: 'sales',
    modifiedAt,
  });
}

/**
 * Publishes the documents below a folder, as they are now. Each of its subfolders becomes a portal. Hidden entries and
 * symbolic links are passed over, so nothing outside the folder is ever read. Returns why files were left out,
 * or why there are none.
 */
export async function publishFolder(server: AnalyticsServer, root: string): Promise<string[]> {
  if (!statSync(root, { throwIfNoEntry: false })?.isDirectory())
    return [`${root} is not a folder, so nothing is published`];
  const complaints: string[] = [];
  const taken = new Set<string>([LOOSE_PORTAL.uid]);

  /** A uid that is safe in a path, and the same at every start. */
  function uidFor(path: string[]): string {
    const slug = path
      .join('-')
      .toLowerCase()
      .replace(/[^a-z0-9]+/g, '-');
    let uid = slug;
    for (let count = 2; taken.has(uid); count++) uid = `${slug}-${count}`;
    taken.add(uid);
    return uid;
  }

  async function walk(path: string[], portal?: string, parent?: string): Promise<void> {
    const entries = readdirSync(join(root, ...path), { withFileTypes: true }).filter(({ name }) => name[0] !== '.');
    for (const entry of entries.sort((a, b) => compareValues(a.name, b.name))) {
      const { name } = entry;
      if (entry.isDirectory()) {
        const uid = uidFor([...path, name]);
        if (portal) server.putFolder({ uid, title: name, portal, parent });
        else server.putPortal({ uid, title: name, isPublic: uid === PUBLIC_PORTAL });
        await walk([...path, name], portal ?? uid, portal && uid);
      } else if (entry.isFile() && EXTENSIONS.includes(extname(name))) {
        if (!portal) server.putPortal(LOOSE_PORTAL);
        const file = join(root, ...path, name);
        const uid = uidFor([...path, basename(name, extname(name))]);
        await publishFile(server, file, { uid, portal: portal ?? LOOSE_PORTAL.uid, parent }).catch((error) =>
          complaints.push(`${file} is not published: ${error instanceof Error ? error.message : error}`),
        );
      }
    }
  }

  await walk([]);
  if (server.site.catalog.documents.size === 0 && complaints.length === 0) {
    complaints.push(`${root} has no packed documents, which "npm run pack" makes, so nothing is published`);
  }
  return complaints;
}
