import type { MotionEvent } from 'qv/events/motion-event';
import { MotionEventListener } from 'qv/events/motion-event-listener';

export interface PointerFollower {
  move(event: MotionEvent): void;
  end(isCancelled: boolean): void;
}

/**
 * Follows a press to its end, wherever the pointer goes, and keeps its moves and its release from everyone else.
 * Returns a function that stops following without a word to the follower.
 */
export function followPointer(follower: PointerFollower): () => void {
  const listener = new MotionEventListener(document);
  const on = (action: string, handler: (event: MotionEvent) => void) => {
    const take = (event: MotionEvent) => {
      event.systemEvent?.stopPropagation();
      // For a release, this keeps the browser from repeating a touch as mouse events.
      if (event.systemEvent?.cancelable) event.systemEvent.preventDefault();
      handler(event);
    };
    listener.addEventListener(action, take, null, true);
  };
  const end = (isCancelled: boolean) => {
    listener.destroy();
    follower.end(isCancelled);
  };
  on(MotionEventListener.MOVE, (event) => follower.move(event));
  on(MotionEventListener.UP, () => end(false));
  on(MotionEventListener.CANCEL, () => end(true));
  return () => listener.destroy();
}
