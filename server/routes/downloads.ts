// How both API versions send a document's file: at once, as a job, or as badly as the switches ask.
import { setTimeout as sleep } from 'node:timers/promises';
import type { PublishedDocument } from '../catalog';
import type { Reply } from '../http';
import type { Site } from '../site';

const SLOW_PIECES = 20;
const PAUSE_MS = 100;

/** Whether this call is one of those to be accepted as a job. */
export function takeJob({ switches }: Site): boolean {
  if (switches.jobs <= 0) return false;
  switches.jobs--;
  return true;
}

/** A document's file, or 304 when the caller's copy (dated in milliseconds) is as new. */
export function fileReply(site: Site, { bytes, modifiedAt }: PublishedDocument, copyDate: number): Reply {
  if (copyDate >= modifiedAt) return { status: 304 };
  return {
    status: 200,
    headers: { 'Content-Type': 'application/octet-stream', 'Content-Length': String(bytes.length) },
    body: site.switches.downloads === 'normal' ? bytes : trickle(site, bytes),
  };
}

async function* trickle({ switches }: Site, bytes: Uint8Array): AsyncIterable<Uint8Array> {
  const pieces = switches.downloads === 'slow' ? SLOW_PIECES : 2;
  const size = Math.ceil(bytes.length / pieces);
  for (let start = 0; start < bytes.length; start += size) {
    yield bytes.subarray(start, start + size);
    do await sleep(PAUSE_MS, undefined, { ref: false });
    while (switches.downloads === 'held');
    if (switches.downloads === 'cut') throw new Error('The download is cut');
  }
}
