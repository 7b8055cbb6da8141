import { raiseDeviceEvent } from 'platform/native/events';

/** What the page stores in each of its history entries. */
interface PageEntry {
  /** The entry's number among the page's own, from 0. */
  index: number;
  /** Its place in the tab's history, or past the end of a full one, which has dropped another entry for it. */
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
let leaving = false;
const loadedFrames = new WeakSet<HTMLIFrameElement>();

/**
 * Puts the page's entries on top of the tab's history, if they aren't. Those of a frame that went from page to page would
 * each swallow a press of Back. A full history grows no longer, so there any frame may have done that.
 */
export function takePlaces(hasFrameChanged = true): void {
  const entry: PageEntry | null = history.state;
  if (!entry || !isTouched) return;
  const isOnTop = hasFrameChanged ? entry.place === history.length : entry.place >= history.length;
  if (entry.index > 0 && current === newest && isOnTop) return;
  newest = current = entry.index + HURRIED_PRESSES;
  for (let index = entry.index + 1; index <= newest; index++) {
    history.pushState({ index, place: history.length + 1 } satisfies PageEntry, '');
  }
}

function onTouch(): void {
  leaving = false;
  isTouched ||= navigator.userActivation.isActive;
  takePlaces(false);
  // New places end a return that is under way, and with it the wait for its event.
  answerPresses();
}

function hearTouches(target: EventTarget): void {
  for (const type of ['pointerup', 'keydown']) target.addEventListener(type, onTouch, true);
}

/** A frame keeps its touches to itself, but browsers count them as the page's. */
function onLoad({ target }: Event): void {
  if (!(target instanceof HTMLIFrameElement)) return;
  if (target.contentDocument) hearTouches(target.contentDocument);
  // A frame's first page leaves no entry, unless its user went on before it had loaded.
  takePlaces(loadedFrames.has(target));
  loadedFrames.add(target);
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
  // Another app at this address may have left its own state in the entry.
  if (!history.state?.place) history.replaceState({ index: 0, place: history.length } satisfies PageEntry, '');
  newest = current = history.state.index;
  hearTouches(window);
  document.addEventListener('load', onLoad, true);
  addEventListener('popstate', ({ state }) => {
    if (state?.index < current) {
      presses++;
      isTouched = false;
    }
    current = state?.index ?? current;
    if (leaving) return exitApp();
    comeBack();
    answerPresses();
  });
}

/**
 * A page cannot close its tab, so the app leaves for the page that came before it. Without one, it stays on its first entry,
 * where the next press of Back is the browser's.
 */
export function exitApp(): void {
  leaving = true;
  presses = 0;
  // Pages of closed frames may lie between the app's entries. The way is then longer, and this runs again on arrival.
  // A full history may have dropped the first of them, and browsers ignore a step too many.
  history.go(-Math.min(history.state?.index, history.length - 1) || -1);
}
