import type { XY } from 'qv/chartkit/data/tq-point';
import type { Canvas2DContext } from 'qv/chartkit/view/context/canvas2D-context';

/** What a step of a recorded path does. */
export const PathAction = { MOVE_TO: 'pathActionMoveTo', LINE_TO: 'pathActionLineTo' } as const;

export interface PathStep extends XY {
  action: (typeof PathAction)[keyof typeof PathAction];
}

/** A path that is recorded now and drawn later, so that it can be built beside the canvas' own. */
export class ChartPath {
  private readonly context: Canvas2DContext | undefined;
  private readonly steps: PathStep[] = [];

  constructor({ context }: { context?: Canvas2DContext } = {}) {
    this.context = context;
  }

  add(step: PathStep): void {
    this.steps.push(step);
  }

  fill(): void {
    this.replay()?.fill();
  }

  stroke(): void {
    this.replay()?.stroke();
  }

  private replay(): Canvas2DContext | undefined {
    const { context } = this;
    context?.beginPath();
    for (const step of this.steps) {
      if (step.action === PathAction.MOVE_TO) context?.pathMoveTo(step);
      else context?.lineTo(step);
    }
    return context;
  }
}
