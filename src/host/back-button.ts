import { raiseDeviceEvent } from 'platform/native/events';

/** What the page stores in each of its history entries. */
interface PageEntry {
  /** The place in the tab's history of the page's first entry. */
  first: number;
  /** The entry's number among the page's own, from 0. */
  index: number;
  /** Its own place in the tab's history. */
  place: number;
}

/** The newest of the page's entries, on which it rests. Arriving on an older one is a press of Back. */
let resting = 0;
let leaving = false;

/** Browsers skip an entry that was pushed without a touch, so the page takes its place only when it is touched. */
function rest(): void {
  const entry: PageEntry | null = history.state;
  if (!entry?.first || (resting && entry.index === resting) || !navigator.userActivation.isActive) return;
  resting = entry.index + 1;
  history.pushState(null, '');
  // Only now is its place known, since the entries that came after are gone.
  history.replaceState({ ...entry, index: resting, place: history.length }, '');
}

function onTouch(): void {
  leaving = false;
  rest();
}

/** A frame that went from page to page leaves history entries behind, and each would swallow one press of Back. */
export function skipFrameHistory(): void {
  resting = 0;
  rest();
}

/** Turns the browser's Back into the device's "backbutton". */
export function captureBackButton(): void {
  const { length } = history;
  if (!history.state?.place) history.replaceState({ first: length, index: 0, place: length } satisfies PageEntry, '');
  resting = history.state.index;
  for (const type of ['pointerup', 'keydown']) addEventListener(type, onTouch, true);
  addEventListener('popstate', ({ state }) => {
    if (leaving) history.back();
    else if (state?.index === resting) raiseDeviceEvent('backbutton');
    else history.forward();
  });
}

/** A page cannot close its tab, so the app leaves for the page that came before it. */
export function exitApp(): void {
  leaving = true;
  const { first = 0, place = 0 }: Partial<PageEntry> = history.state ?? {};
  // Firefox forgets the entries of a closed frame only after a while.
  const steps = Math.min(place, history.length) - first + 1;
  // The way out is longer, and taken step by step, if a full history has dropped its oldest entries, or if the user came
  // back to an app that they had left before it started.
  history.go(-Math.max(steps, 1));
}
