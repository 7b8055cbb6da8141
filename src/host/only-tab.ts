import { deviceStorage } from 'platform/device-storage';
import { takeLock } from 'platform/tab-lock';

/** Held by the tab that runs the app. A newer tab steals it; `open.html` sees by it that the app is running. */
const TURN = 'orlani-turn';
/** Held by the same tab until its page has gone, with everything that it was still writing. */
const DEVICE = 'orlani-device';
/** Where local storage names the tab that runs the app, by the time at which it started. */
const RUNNING_SINCE_KEY = 'OrlaniRunningSince';
/** Says that the app runs elsewhere, and leads back to it. */
const WAITING_PAGE = 'open.html';
/** A tab that the browser has suspended leaves only when it wakes. */
const PATIENCE_MS = 3000;

const startTime = String(performance.timeOrigin);

const untilTheEnd = () => new Promise<never>(() => {});

/**
 * An app is installed once and runs once, and so does this page: the newest tab takes over, and the one before it leaves
 * for a page that offers to take over again. Resolves when no other tab is at work.
 */
export async function becomeOnlyTab(): Promise<void> {
  deviceStorage.setItem(RUNNING_SINCE_KEY, startTime);
  const { locks } = navigator;
  if (!locks) {
    startAnewWhenUsed();
    return;
  }
  locks.request(TURN, { steal: true }, untilTheEnd).catch(async () => {
    // Safari also takes it from a page that was left, which reloads when it comes back and needs its history entry.
    const { held } = await locks.query();
    // A newer tab may have closed before this one woke.
    if (isReplaced() || held?.some(({ name }) => name === TURN)) location.replace(WAITING_PAGE);
  });
  await takeLock(DEVICE, PATIENCE_MS);
}

/** Only a page that is served securely has locks. Elsewhere a tab takes over again as soon as its user turns to it. */
function startAnewWhenUsed(): void {
  const look = () => !document.hidden && isReplaced() && location.reload();
  for (const type of ['visibilitychange', 'pointerdown', 'keydown']) document.addEventListener(type, look, true);
}

/** Whether this tab is about to leave. A tab that wakes can tell by this before it hears of its lost lock. */
export function isReplaced(): boolean {
  return (deviceStorage.getItem(RUNNING_SINCE_KEY) ?? startTime) !== startTime;
}
