import { changedPointer, type PointerInput } from 'platform/pointer';
import { Environment } from 'qv/environment/environment';

type Source = PointerInput & Partial<Pick<MouseEvent, 'detail' | 'ctrlKey' | 'altKey' | 'shiftKey' | 'metaKey'>>;

/**
 * Hands an element a copy of an event that the scroller has kept from it. The copy is always a mouse event; it
 * carries the source's touch lists and time stamp, and is marked as an `applicationEvent`.
 */
export function _dispatchEventFrom(target: EventTarget | null, source: Source, type: string): PointerInput {
  const { detail, ctrlKey, altKey, shiftKey, metaKey, button, touches, changedTouches, targetTouches } = source;
  const { screenX, screenY, clientX, clientY } = changedPointer(source);
  const keys = { ctrlKey, altKey, shiftKey, metaKey };
  const position = { screenX, screenY, clientX, clientY };
  const replay = new MouseEvent(type, {
    bubbles: true,
    cancelable: true,
    view: window,
    detail,
    button,
    ...keys,
    ...position,
  });
  Object.assign(replay, { applicationEvent: true, touches, changedTouches, targetTouches });
  Object.defineProperty(replay, 'timeStamp', { value: source.timeStamp });
  target?.dispatchEvent(replay);
  return replay;
}

/** Replays a release to its own target, followed by a click if the gesture has earned one. */
export function replayRelease(release: PointerInput, withClick: boolean): void {
  // In the packaged Windows host, the release of a touch stands for its click.
  const isWindowsTouch = Environment.isWindows() && release.touches !== undefined;
  _dispatchEventFrom(release.target, release, release.type);
  if (withClick && !isWindowsTouch) _dispatchEventFrom(release.target, release, 'click');
}
