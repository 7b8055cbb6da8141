import 'css/stacked-view.css';
import type { Event } from 'qv/events/event';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { ViewEvent } from 'qv/events/view-event';
import { View2 } from 'qv/ui/view2';
import { isSet } from 'qv/ui/viewClasses/validating-view';

/** A container whose size comes from its children, and which keeps each of them at its measured size. */
export abstract class FittingView extends View2 {
  abstract get children(): readonly View2[];

  /**
   * Measures everything inside again, from the inside out, and lays it out. Left to the frames, a change of size
   * would climb one container per frame.
   */
  refit(): void {
    for (const child of this.children) {
      if (child instanceof FittingView) child.refit();
      else remeasure(child);
    }
    remeasure(this);
  }

  override destroy(): this {
    for (const child of this.children) this.unfollow(child);
    return super.destroy();
  }

  protected follow(child: View2): void {
    // Such a container is no list, so a row in it is no item.
    child.$el.filter('li').attr('role', 'none');
    child.on(ViewEvent.SIZE_CHANGE, () => this.fit(child), this);
    child.on(PropertyChangeEvent.PROPERTY_CHANGE, this.onChildChange, this);
    this.invalidateFit();
  }

  protected unfollow(child: View2): void {
    child.off(ViewEvent.SIZE_CHANGE, null, this).off(PropertyChangeEvent.PROPERTY_CHANGE, null, this);
    this.invalidateFit();
  }

  /** A size that the child takes this way doesn't count as explicit, so it goes on following. */
  protected fit(child: View2): void {
    if (!isSet(child.explicitWidth)) {
      child.width = child.measuredWidth;
      child.explicitWidth = null;
    }
    if (!isSet(child.explicitHeight) && !child.isStretchedVertically) {
      child.height = child.measuredHeight;
      child.explicitHeight = null;
    }
  }

  protected invalidateFit(): void {
    this.invalidateSize();
    this.invalidateLayout();
  }

  private onChildChange(_event: Event, change?: PropertyChangeEvent): void {
    if (!change?.path || change.path === 'height') this.invalidateFit();
  }
}

function remeasure(view: View2): void {
  view.invalidateSize();
  view.invalidateLayout();
  view.validate();
}
