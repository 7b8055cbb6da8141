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

/** So many presses of Back may come before the page has returned from the first, which takes a busy one a while. */
const HURRIED_PRESSES = 3;
const RETRY_MS = 500;

/** The newest of the page's entries, to which it returns after each press of Back. */
let newest = 0;
/** Where the page is. Arriving on an older entry is a press of Back. */
let current = 0;
/** The presses of Back that the app will hear of once the page has returned. */
let presses = 0;
let retry = 0;
/** Whether somebody touched the page since the last press of Back. Browsers pass over what a page pushes otherwise. */
let isTouched = false;
/** Frames that have shown a page. Each page that they go on to lies on top of the app's entries. */
const usedFrames = new WeakSet<EventTarget>();
let isCovered = false;
let leaving = false;

/**
 * Puts the page's entries on top of the tab's history, if they aren't. Those of a frame that went from page to page would
 * each swallow a press of Back.
 */
export function takePlaces(): void {
  const entry: PageEntry | null = history.state;
  if (!entry?.first || !isTouched) return;
  // A full history grows no longer.
  if (entry.index > 0 && entry.place >= history.length && !isCovered) return;
  isCovered = false;
  newest = current = entry.index + HURRIED_PRESSES;
  for (let index = entry.index + 1; index <= newest; index++) {
    history.pushState(null, '');
    // Only now is its place known, since the entries that came after are gone.
    history.replaceState({ ...entry, index, place: history.length }, '');
  }
}

function onTouch(): void {
  leaving = false;
  isTouched ||= navigator.userActivation.isActive;
  takePlaces();
  // A touch that came before the page had returned has ended its way.
  answerPresses();
}

function hearTouches(target: EventTarget): void {
  for (const type of ['pointerup', 'keydown']) target.addEventListener(type, onTouch, true);
}

/** A frame keeps its touches to itself, but browsers count them as the page's. */
function onLoad({ target }: Event): void {
  if (!(target instanceof HTMLIFrameElement)) return;
  if (target.contentDocument) hearTouches(target.contentDocument);
  isCovered ||= usedFrames.has(target);
  usedFrames.add(target);
  takePlaces();
}

/** Returns to the newest entry, from which there is always a way back. */
function comeBack(): void {
  clearTimeout(retry);
  if (leaving || current === newest) return;
  history.go(newest - current);
  // A press of Back in the meantime stops the page on its way, and no event tells of it.
  retry = window.setTimeout(comeBack, RETRY_MS);
}

function answerPresses(): void {
  while (presses > 0 && current === newest) {
    presses--;
    raiseDeviceEvent('backbutton');
  }
}

/** Turns the browser's Back into the device's "backbutton". */
export function captureBackButton(): void {
  const { length } = history;
  if (!history.state?.place) history.replaceState({ first: length, index: 0, place: length } satisfies PageEntry, '');
  newest = current = history.state.index;
  hearTouches(window);
  document.addEventListener('load', onLoad, true);
  addEventListener('popstate', ({ state }) => {
    if (leaving) return history.back();
    if (state?.index < current) {
      presses++;
      isTouched = false;
    }
    current = state?.index ?? current;
    comeBack();
    answerPresses();
  });
}

/** A page cannot close its tab, so the app leaves for the page that came before it. */
export function exitApp(): void {
  leaving = true;
  presses = 0;
  const { first = 0, place = 0 }: Partial<PageEntry> = history.state ?? {};
  // Firefox forgets the entries of a closed frame only after a while.
  const last = Math.min(place, history.length);
  // With no page before it, the app goes to its first entry, where the next press of Back is the browser's.
  const steps = last - Math.max(first, 2) + 1;
  // The way out is longer, and taken step by step, if a full history has dropped its oldest entries, or if the user came
  // back to an app that they had left before it started.
  history.go(-Math.max(steps, 1));
}
