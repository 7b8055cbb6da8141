import { type DisplayObject, EventBoundary, FederatedPointerEvent, type IPointData, type Point } from 'pixi.js-legacy';
import { setProperties } from 'platform/set-properties';

/** The `identifier` of the mouse. A finger has that of its touch. */
export const MOUSE_IDENTIFIER = 999;

export type ScenePointerType =
  | `mouse${'down' | 'move' | 'up' | 'upoutside' | 'over' | 'out'}`
  | `touch${'start' | 'move' | 'end' | 'endoutside' | 'cancel'}`
  | 'click'
  | 'tap';

/** The library's events want one; nothing is ever routed through it. */
const UNUSED_BOUNDARY = new EventBoundary();

/**
 * One pointer's input, as display objects receive it. A handler may keep it. The moves of one press share an event,
 * which then always tells of the latest; `withType` makes a copy that stays as it is.
 */
export class ScenePointerEvent extends FederatedPointerEvent {
  /** @param point in the renderer's coordinates; read it back as `global` or `data.global`. */
  constructor(
    type: ScenePointerType,
    readonly identifier: number,
    point: IPointData,
    nativeEvent?: MouseEvent | TouchEvent,
  ) {
    super(UNUSED_BOUNDARY);
    this.type = type;
    this.global.copyFrom(point);
    this.pointerType = identifier === MOUSE_IDENTIFIER ? 'mouse' : 'touch';
    this.timeStamp = nativeEvent?.timeStamp ?? performance.now();
    // The library's type knows touches only in its own wrapping.
    Object.assign(this, { nativeEvent });
  }

  /** Makes it stand for this event of the page. The caller sets its points. */
  renew(nativeEvent: MouseEvent | TouchEvent): void {
    Object.assign(this, { nativeEvent });
    this.timeStamp = nativeEvent.timeStamp;
  }

  /** The same pointer at the same place, as another type of event. */
  withType(type: ScenePointerType): ScenePointerEvent {
    const { nativeEvent, timeStamp } = this;
    const copy = setProperties(new ScenePointerEvent(type, this.identifier, this.global), { nativeEvent, timeStamp });
    copy.client.copyFrom(this.client);
    return copy;
  }

  /** Unlike the library's, this also holds for an object that has moved since it was last drawn. */
  override getLocalPosition<P extends IPointData = Point>(
    object: DisplayObject,
    point?: P,
    global: IPointData = this.global,
  ): P {
    return object.toLocal(global, undefined, point);
  }
}

declare global {
  namespace GlobalMixins {
    interface DisplayObjectEvents {
      mousedown: [event: ScenePointerEvent];
      mousemove: [event: ScenePointerEvent];
      mouseup: [event: ScenePointerEvent];
      mouseupoutside: [event: ScenePointerEvent];
      mouseover: [event: ScenePointerEvent];
      mouseout: [event: ScenePointerEvent];
      click: [event: ScenePointerEvent];
      touchstart: [event: ScenePointerEvent];
      touchmove: [event: ScenePointerEvent];
      touchend: [event: ScenePointerEvent];
      touchendoutside: [event: ScenePointerEvent];
      touchcancel: [event: ScenePointerEvent];
      tap: [event: ScenePointerEvent];
    }
  }
}
