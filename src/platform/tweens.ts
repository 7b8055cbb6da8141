import { Group, type Tween } from '@tweenjs/tween.js';

const running = new Group();
let frame: number | undefined;

/** Starts a tween and advances it on every frame until it ends or is stopped. While none runs, the loop sleeps. */
export function startTween<Values extends object>(tween: Tween<Values>): Tween<Values> {
  running.add(tween);
  frame ??= requestAnimationFrame(advance);
  return tween.start();
}

function advance(): void {
  // Asked for first, so that a callback that throws does not freeze the other tweens.
  frame = requestAnimationFrame(advance);
  running.update();
  running.remove(...running.getAll().filter((tween) => !tween.isPlaying()));
  if (running.getAll().length > 0) return;
  cancelAnimationFrame(frame);
  frame = undefined;
}
