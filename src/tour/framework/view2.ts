import { isStretched } from 'qv/ui/element-writer';
import type { PixiView } from 'qv/ui/pixi-view';
import { View2 as AppView2 } from 'qv/ui/view2';
import { Event } from 'tour/framework/event-source';

/** A page view that takes only page views as children, and whose events cannot be stopped. */
export class View2 extends AppView2 {
  override addChild(child: AppView2 | PixiView): void {
    if (child instanceof AppView2) super.addChild(child);
  }

  override removeChild(child: AppView2 | PixiView): void {
    if (child instanceof AppView2) super.removeChild(child);
  }

  /** An element that is anchored at both edges keeps the size in its style. */
  override position(): void {
    const { style } = this.el;
    const { width, height } = style;
    super.position();
    if (isStretched(this.horizontal)) style.width = width;
    if (isStretched(this.vertical)) style.height = height;
  }

  protected override makeEvent(type: string): Event {
    return new Event(type);
  }
}
