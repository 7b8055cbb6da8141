import { MOUSE_IDENTIFIER, ScenePointerEvent } from 'platform/scene/scene-pointer-event';
import { setProperties } from 'platform/set-properties';
import { Renderer } from 'qv/display/renderer';
import { frames } from 'support/frames';
import { onTestFinished } from 'vitest';

/** A 2D renderer in the page's top left corner, so that page and scene coordinates agree, until the test ends. */
export function mountRenderer(width = 320, height = 400): Renderer {
  const renderer = new Renderer(width, height);
  Object.assign(renderer.view.style, { position: 'fixed', left: '0', top: '0' });
  document.body.append(renderer.view);
  onTestFinished(() => {
    renderer.interaction.setTargetElement(undefined);
    renderer.view.remove();
  });
  return renderer;
}

const TYPES = {
  mouse: ['mousedown', 'mousemove', 'mouseup'],
  touch: ['touchstart', 'touchmove', 'touchend'],
} as const;

/** The mouse, or a finger with an identifier, feeding a renderer directly. For the fake clock of `support/frames`. */
export class ScenePointer {
  private readonly point = { x: 0, y: 0 };

  constructor(
    private readonly renderer: Renderer,
    private readonly identifier = MOUSE_IDENTIFIER,
  ) {}

  hover(x: number, y: number): this {
    setProperties(this.point, { x, y });
    return this.send(1);
  }

  press(x: number, y: number): this {
    setProperties(this.point, { x, y });
    return this.send(0);
  }

  /** Moves by (dx, dy) in each of a number of frames. */
  move(dx: number, dy: number, steps = 1): this {
    for (let step = 0; step < steps; step++) {
      frames();
      this.hover(this.point.x + dx, this.point.y + dy);
    }
    return this;
  }

  release(): this {
    return this.send(2);
  }

  private send(phase: 0 | 1 | 2): this {
    const type = TYPES[this.identifier === MOUSE_IDENTIFIER ? 'mouse' : 'touch'][phase];
    this.renderer.interaction.dispatch(new ScenePointerEvent(type, this.identifier, this.point));
    return this;
  }
}
