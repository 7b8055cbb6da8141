import type { SelectionColorCallback } from 'qv/chartkit/view/layers/chart-layer';
import { SelectionAdornmentLayer2 } from 'qv/chartkit/view/layers/selection/svg/selection-adornment-layer2';

/** The paint that lightens the selected shape. */
export const HIGHLIGHT = { fill: '#ffffff', opacity: 0.5 };

/** An overlay for which the chart's owner may choose the colour. */
export abstract class SelectionAdornmentLayer extends SelectionAdornmentLayer2 {
  selectionColorCallback: SelectionColorCallback | null = null;

  protected get selectionColor(): string | null {
    const context = this.chartLayer.chartContext;
    return (context && this.selectionColorCallback?.(context)) || null;
  }
}
