import $ from 'jquery';
import installJsViews from 'jsviews';
import { installTap } from 'platform/tap';

// JsViews still calls three helpers that jQuery 4 dropped.
Object.assign($, {
  isArray: Array.isArray,
  isFunction: (value: unknown) => typeof value === 'function',
  trim: (text: unknown) => String(text ?? '').trim(),
});
installJsViews($);
installTap($);

export type { TapEvent } from 'platform/tap';
export { type TransitionStyles, transition } from 'platform/transition';
/** The page library: jQuery with templates, observables and the "tap" event. Import it from here only. */
export { $ };
