import { raiseDeviceEvent } from 'platform/native/events';

// The page holds two history entries and rests on the second. Arriving on the first is a press of Back.
const BEHIND = 'orlani:behind';
const RESTING = 'orlani:resting';

let leaving = false;

function rest(): void {
  if (history.state !== RESTING) pushEntries();
}

function pushEntries(): void {
  history.replaceState(BEHIND, '');
  history.pushState(RESTING, '');
}

/** A frame that went from page to page leaves history entries behind, and each would swallow one press of Back. */
export function skipFrameHistory(): void {
  if (history.state === RESTING) pushEntries();
}

/** Turns the browser's Back into the device's "backbutton". */
export function captureBackButton(): void {
  rest();
  addEventListener('popstate', (event) => {
    if (event.state !== BEHIND) return;
    leaving = false;
    raiseDeviceEvent('backbutton');
    // Browsers skip an entry that was pushed without a touch, so return to the old one rather than push another.
    if (!leaving) history.forward();
  });
}

/** A page cannot close its tab, so the app leaves for the page that came before it. */
export function exitApp(): void {
  leaving = true;
  history.go(history.state === RESTING ? -2 : -1);
  // There may be no such page, or the user may come back.
  addEventListener('pointerdown', rest, { once: true, capture: true });
}
