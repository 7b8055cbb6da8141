import { deflateSync, zipSync } from 'fflate';

const END_SIGNATURE = 0x06054b50;
const END_SIZE = 22;
const MAX_COMMENT_SIZE = 0xffff;
const DIRECTORY_SIGNATURE = 0x02014b50;
const DIRECTORY_HEADER_SIZE = 46;
const LOCAL_HEADER_SIZE = 30;
const STORED = 0;
const DEFLATED = 8;
const GZIP_HEADER = Uint8Array.of(0x1f, 0x8b, DEFLATED, 0, 0, 0, 0, 0, 0, 0);
const MEGABYTE = 2 ** 20;
/** All that a piece inflates to is held at once, which may be a thousand times as much. */
const PIECE_SIZE = 2 ** 16;

/** A fixed date, so that the same sources always give the same bytes. */
const ENTRY_DATE = new Date(2020, 0, 1);

interface Entry {
  method: number;
  checksum: number;
  size: number;
  stored: Uint8Array<ArrayBuffer>;
}

/** Packs named entries into a ZIP file. */
export function writeArchive(entries: Record<string, Uint8Array>): Uint8Array<ArrayBuffer> {
  return new Uint8Array(zipSync(entries, { mtime: ENTRY_DATE }));
}

/**
 * Reads entries of an untrusted ZIP file. fflate's reader verifies no checksums, and a damaged table would then show
 * wrong numbers rather than fail.
 */
export class Archive {
  private readonly entries: Map<string, Entry>;

  constructor(bytes: Uint8Array<ArrayBuffer>) {
    try {
      this.entries = readDirectory(bytes);
    } catch (cause) {
      throw new Error('The file is not a ZIP archive, or is cut short', { cause });
    }
  }

  get names(): string[] {
    return [...this.entries.keys()];
  }

  /** The content of an entry. Never holds more than `limit` bytes, whatever the archive claims. */
  async read(name: string, limit: number): Promise<Uint8Array> {
    const entry = this.entries.get(name);
    if (!entry) throw new Error(`The archive has no ${name}`);
    if (entry.size > limit) throw new Error(`${name} inflates beyond the limit of ${limit / MEGABYTE} MB`);
    if (entry.method !== STORED && entry.method !== DEFLATED) throw new Error(`${name} has an unknown compression`);
    // Damage shows while the bytes pass. What throws before, such as a lack of memory, is no fault of the file.
    return inflate(entry).catch((cause) => {
      throw new Error(`${name} is damaged: it does not match its size and checksum`, { cause });
    });
  }
}

function readDirectory(bytes: Uint8Array<ArrayBuffer>): Map<string, Entry> {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const short = (at: number) => view.getUint16(at, true);
  const long = (at: number) => view.getUint32(at, true);

  let end = bytes.length - END_SIZE;
  while (long(end) !== END_SIGNATURE) {
    if (--end < bytes.length - END_SIZE - MAX_COMMENT_SIZE) throw new RangeError('No end record');
  }

  const entries = new Map<string, Entry>();
  const names = new TextDecoder();
  for (let left = short(end + 10), at = long(end + 16); left > 0; left--) {
    if (long(at) !== DIRECTORY_SIGNATURE) throw new RangeError('No directory record');
    const nameStart = at + DIRECTORY_HEADER_SIZE;
    const nameEnd = nameStart + short(at + 28);
    const local = long(at + 42);
    const start = local + LOCAL_HEADER_SIZE + short(local + 26) + short(local + 28);
    entries.set(names.decode(bytes.subarray(nameStart, nameEnd)), {
      method: short(at + 10),
      checksum: long(at + 16),
      size: long(at + 24),
      stored: bytes.subarray(start, start + long(at + 20)),
    });
    at = nameEnd + short(at + 30) + short(at + 32);
  }
  return entries;
}

/** Frames the entry as gzip, so that the platform both inflates it and verifies its size and checksum. */
function inflate({ method, checksum, size, stored }: Entry): Promise<Uint8Array> {
  const deflated = method === STORED ? deflateSync(stored, { level: 0 }) : stored;
  const trailer = new DataView(new ArrayBuffer(8));
  trailer.setUint32(0, checksum, true);
  trailer.setUint32(4, size, true);

  const { writable, readable } = new DecompressionStream('gzip');
  async function feed(): Promise<void> {
    const writer = writable.getWriter();
    await writer.write(GZIP_HEADER);
    for (let at = 0; at < deflated.length; at += PIECE_SIZE) {
      await writer.write(deflated.subarray(at, at + PIECE_SIZE));
    }
    await writer.write(trailer);
    await writer.close();
  }

  const content = new Uint8Array(size);
  let filled = 0;
  const drain = new WritableStream<Uint8Array>({
    write(chunk) {
      content.set(chunk, filled); // Throws, and so ends the stream, as soon as the entry outgrows its stated size.
      filled += chunk.length;
    },
  });
  return Promise.all([feed(), readable.pipeTo(drain)]).then(() => {
    if (filled !== size) throw new RangeError('The entry ends early');
    return content;
  });
}
