import { type OriginalMapping, originalPositionFor, TraceMap } from '@jridgewell/trace-mapping';

export interface Position {
  /** Counted from 1. */
  line: number;
  column: number;
}

/** Where a position came from. Every member is null when nothing maps there. */
export type SourcePosition = OriginalMapping | Record<keyof OriginalMapping, null>;

/** Looks positions up in the source maps that lie beside files, fetching each map once. Runs in workers as well. */
export class SourceMaps {
  private readonly maps = new Map<string, Promise<TraceMap>>();

  /** `log` is told of each map that is fetched. */
  constructor(private readonly log: (message: string) => void = () => {}) {}

  /** A relative `file`, as found in another map, is resolved against the script folder. Fails without a readable map. */
  async originalPositionFor(position: Position, file: string): Promise<SourcePosition> {
    const scriptFolder = import.meta.url;
    const address = new URL(`${file}.map`, scriptFolder).href;
    const map = this.maps.get(address) ?? this.load(address);
    this.maps.set(address, map);
    return originalPositionFor(await map, position);
  }

  private async load(address: string): Promise<TraceMap> {
    this.log(`load source map from: ${address}`);
    try {
      const response = await fetch(address);
      if (!response.ok) throw new Error(`HTTP status ${response.status}`);
      const map = new TraceMap(await response.text());
      this.log(`loaded source map from: ${address}`);
      return map;
    } catch (cause) {
      throw new Error(`Could not load source map from ${address}`, { cause });
    }
  }
}
