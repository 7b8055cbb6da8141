import type { TQSelectionController } from 'qv/chartkit/src/charts/tq-selection-controller';

/** Who is told of each commit of a selection controller. */
export class TQSelectionClosure {
  selectionCallback: ((controller: TQSelectionController) => void) | null = null;
  info: unknown = null;

  _init(options: Partial<Pick<TQSelectionClosure, 'selectionCallback' | 'info'>>): void {
    if (options.selectionCallback !== undefined) this.selectionCallback = options.selectionCallback;
    if (options.info !== undefined) this.info = options.info;
  }
}
