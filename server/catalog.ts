import { createHash } from 'node:crypto';
import { setTimeout as sleep } from 'node:timers/promises';
import type { DocumentSource } from '../tools/pack/read-source';

const SECOND_MS = 1000;

/** A top-level store of folders and documents. */
export interface Portal {
  uid: string;
  title: string;
  /** Its documents can be fetched without signing in. */
  isPublic?: boolean;
}

/** What folders and documents have in common. */
interface Entry {
  uid: string;
  title: string;
  portal: string;
  /** The uid of the folder that holds it; absent at the top of the portal. */
  parent?: string;
}

export interface Folder extends Entry {
  /** Listed in its portal's `sync_folders`, so that devices follow it without being asked. */
  followed?: boolean;
}

/** A document as it is handed in. */
export interface Publication extends Entry {
  viewType: string;
  bytes: Uint8Array;
  extension?: 'zpx' | 'zpt';
  summary?: string;
  /** What the document is generated from again, for other values of its parameters. */
  source?: DocumentSource;
  /** What its designer has stored, by the kind of content: "metadata", "parameters", "block_info", ... */
  design?: Record<string, unknown>;
  /** Milliseconds since 1970; now when absent. */
  modifiedAt?: number;
}

export interface PublishedDocument extends Publication {
  extension: 'zpx' | 'zpt';
  createdAt: number;
  modifiedAt: number;
  /** The uid of every version so far, the current one first. */
  versions: string[];
  recalled: boolean;
}

/** Everything that is published. Held in memory and found by uid, so no request ever names a file. */
export class Catalog {
  readonly portals = new Map<string, Portal>();
  readonly folders = new Map<string, Folder>();
  readonly documents = new Map<string, PublishedDocument>();

  /** Adds a document, or replaces the one with its uid by a new version. */
  publish(publication: Publication): void {
    const previous = this.documents.get(publication.uid);
    const modifiedAt = wholeSeconds(publication.modifiedAt ?? Date.now());
    const version = createHash('sha256').update(`${publication.uid}@${modifiedAt}`).update(publication.bytes);
    this.documents.set(publication.uid, {
      extension: 'zpx',
      ...publication,
      createdAt: previous?.createdAt ?? modifiedAt,
      modifiedAt,
      versions: [version.digest('hex').slice(0, 16), ...(previous?.versions ?? [])],
      recalled: false,
    });
  }

  /**
   * Publishes a new version. Devices compare dates in whole seconds, so this waits for the next one to begin:
   * the version is then later than every earlier download, and no later than any that follows.
   */
  async revise(uid: string, changes: Partial<Publication> = {}): Promise<void> {
    const modifiedAt = wholeSeconds(Date.now()) + SECOND_MS;
    while (Date.now() < modifiedAt) await sleep(modifiedAt - Date.now());
    this.publish({ ...this.require(uid), ...changes, modifiedAt });
  }

  /** The document with that uid, which must exist. */
  require(uid: string): PublishedDocument {
    const document = this.documents.get(uid);
    if (!document) throw new Error(`No document "${uid}" is published`);
    return document;
  }

  /** What lies directly in a folder, or at the top of the portal. */
  list(portal: string, parent?: string): { folders: Folder[]; documents: PublishedDocument[] } {
    const isInside = (entry: Entry) => entry.portal === portal && entry.parent === parent;
    return {
      folders: [...this.folders.values()].filter(isInside),
      documents: [...this.documents.values()].filter(isInside),
    };
  }

  /** Whether the version belongs to a document that has been recalled. */
  isRecalled(version: string): boolean {
    return [...this.documents.values()].some(({ recalled, versions }) => recalled && versions.includes(version));
  }
}

function wholeSeconds(milliseconds: number): number {
  return Math.floor(milliseconds / SECOND_MS) * SECOND_MS;
}
