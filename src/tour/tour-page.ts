/*
 * Turns the scroll position of a pager into a frame of the tour and paints it on the canvas. A
 * scroll event only requests a redraw; the redraw reads the pager's progress, tells the host if
 * the page has changed, and moves the movie clip. A turn that the host asks for goes to the pager,
 * not to the clip, so the scroll position stays the one source of what is shown. The constructor
 * lays out the pager and draws the first frame before it reports ready.
 */
import { FrameRequest } from 'platform/frame-request';
import { setProperties } from 'platform/set-properties';
import { ScrollView } from 'qv/ui/scroll-view';
import { PositionPager } from 'tour/framework/position-pager';
import { reportPage, reportReady, requestedTurn } from 'tour/host-messages';
import { lib } from 'tour/lib';
import { frameAt, pageAfterTurn, pageAt } from 'tour/paging';
import { MovieClip } from 'tour/runtime/movie-clip';
import { Stage } from 'tour/runtime/stage';
import { stopStartFrames, tourName } from 'tour/settings';

/** Fills the window with the tour. The animation is not played but scrubbed: the scroll position picks its frame. */
export class TourPage {
  readonly exportRoot = new MovieClip(lib[tourName]);

  private readonly stage: Stage;
  private readonly pager: PositionPager;
  private readonly lifetime = new AbortController();
  /** The page that the host has last been told. */
  private lastScrollIndex = 0;
  private readonly redraw = new FrameRequest(() => this.syncToScrollPosition());

  constructor(private readonly canvas: HTMLCanvasElement) {
    this.stage = new Stage(canvas, this.exportRoot, lib.properties.color);
    this.pager = new PositionPager(canvas, stopStartFrames.length);
    this.setupScrubber();
    this.onResize();
    this.exportRoot.gotoAndStop(frameAt(0));
    this.stage.update();
    reportReady();
  }

  destroy(): void {
    this.lifetime.abort();
    // A redraw that is still pending would read the pager, which is destroyed next.
    this.redraw.cancel();
    this.pager.destroy();
  }

  private setupScrubber(): void {
    const { scrollView } = this.pager;
    scrollView.on(ScrollView.EVENT_SCROLL, () => this.redraw.request());
    document.body.append(scrollView.el);
    // One abort in destroy() takes off both window listeners.
    const { signal } = this.lifetime;
    addEventListener('resize', this.onResize, { signal });
    addEventListener('message', this.onMessage, { signal });
  }

  /** Shows the canvas as large as fits, in the middle of the window. */
  private center(): void {
    // Mobile Safari's innerWidth and innerHeight cannot be relied on.
    const { clientWidth, clientHeight } = document.documentElement;
    const { width, height } = lib.properties;
    // The tighter side sets the scale, so the whole picture fits and keeps its proportions.
    const scale = Math.min(clientWidth / width, clientHeight / height);
    const [shownWidth, shownHeight] = [Math.round(width * scale), Math.round(height * scale)];
    setProperties(this.canvas.style, {
      position: 'absolute',
      left: `${(clientWidth - shownWidth) / 2}px`,
      top: `${(clientHeight - shownHeight) / 2}px`,
      width: `${shownWidth}px`,
      height: `${shownHeight}px`,
    });
  }

  private readonly syncToScrollPosition = (): void => {
    const { progress } = this.pager;
    const page = pageAt(progress);
    // Page 0 counts as told from the start, so the host hears nothing until another page is
    // reached.
    if (page !== this.lastScrollIndex) reportPage(page);
    this.lastScrollIndex = page;

    // Read before gotoAndStop() changes it. Scroll positions that fall on the same frame then cost
    // no repaint.
    const shownFrame = this.exportRoot.currentFrame;
    this.exportRoot.gotoAndStop(frameAt(progress));
    if (this.exportRoot.currentFrame !== shownFrame) this.stage.update();
  };

  private readonly onResize = (): void => {
    this.center();
    this.pager.resize();
  };

  private readonly onMessage = (message: MessageEvent): void => {
    const turn = requestedTurn(message);
    if (turn) this.pager.turnTo(pageAfterTurn(this.pager.progress, turn));
  };
}
