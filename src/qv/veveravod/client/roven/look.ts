import { forSkin } from 'qv/styles/skin';
import { ScrollBarView } from 'qv/ui/scroll-bar-view';

const BACKGROUND = { LIGHT: 0xf8f8f8, DARK: 0x1a1a1a };
const INDICATOR_STYLE = { LIGHT: ScrollBarView.IndicatorStyleBlack, DARK: ScrollBarView.IndicatorStyleWhite } as const;
const SCROLL_STEP = 20;

/** The colour behind a dashboard that fills a screen. */
export function dashboardBackground(): number {
  return forSkin(BACKGROUND);
}

/** The scroll settings of a dashboard that fills a screen. */
export function dashboardScrolling() {
  return { verticalScrollStep: SCROLL_STEP, scrollViewIndicatorStyle: forSkin(INDICATOR_STYLE) };
}
