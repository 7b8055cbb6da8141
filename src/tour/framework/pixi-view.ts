import { WHITE } from 'qv/display/renderer';
import { PixiView as AppPixiView } from 'qv/ui/pixi-view';
import { PlacedView } from 'qv/ui/viewClasses/placed-view';
import { Event } from 'tour/framework/event-source';

/**
 * A scene-graph view that waits for no frame: `initialize` runs in the constructor, before a subclass's fields are set,
 * `x` and `y` move it at once, and an animation ends with its last step. Once loaded, page views get it as a companion.
 */
export class PixiView extends AppPixiView {
  override rendererBackgroundColor = WHITE;

  static {
    PlacedView.createCompanion = () => new PixiView();
  }

  override get x(): AppPixiView['x'] {
    return super.x;
  }

  override set x(value: AppPixiView['x']) {
    super.x = value;
    (this.host ?? this.container).x = value ?? 0;
  }

  override get y(): AppPixiView['y'] {
    return super.y;
  }

  override set y(value: AppPixiView['y']) {
    super.y = value;
    (this.host ?? this.container).y = value ?? 0;
  }

  /** Left to subclasses: children do not count. */
  override measure(): void {}

  protected override defer(step: () => void): void {
    step();
  }

  protected override makeEvent(type: string): Event {
    return new Event(type);
  }
}
