import { setProperties } from 'platform/set-properties';
import type { TQSelectedState } from 'qv/chartkit/data/tq-selected-state';
import type { TQInputCurator } from 'qv/chartkit/src/charts/tq-input-curator';

/** Who is told of each commit of an input curator. `info` is handed back to the callback. */
export class TQInputDelegate {
  selectionState: TQSelectedState | null = null;
  info: unknown = null;
  callback: ((this: TQInputCurator, state: TQSelectedState, info: unknown) => void) | null = null;

  static make(selectionState: TQSelectedState | null, info: unknown): TQInputDelegate {
    return setProperties(new TQInputDelegate(), { selectionState, info });
  }
}
