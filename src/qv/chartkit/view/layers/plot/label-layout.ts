import { clamp } from 'es-toolkit';
import type { PlotArea } from 'qv/chartkit/view/layers/plot-area';
import { evenlyThinned } from 'qv/chartkit/view/utils/evenly-thinned';
import { shorten } from 'qv/utils/shorten';

/** Beyond this many ticks there is a middle label even when no tick is exactly in the middle. */
const MANY_TICKS = 15;
/** The pixels below the baseline of the category axis' title. */
const TITLE_DESCENT = 3;

/** The least room between two numbers, and between a scale and its plot or title. */
const NUMBER_GAP = 4;

/** The text of a tick, and its position along its axis. */
export interface TickLabel {
  text: string;
  position: number;
}

/** A text and how it hangs on its anchor. */
export interface PlacedText {
  text: string;
  x: number;
  y: number;
  align: CanvasTextAlign;
  baseline: CanvasTextBaseline;
  /** It reads from the bottom to the top. */
  isUpright?: boolean;
}

/** The room that the texts of an axis are placed in. */
export interface LabelFrame {
  area: PlotArea;
  canvasWidth: number;
  canvasHeight: number;
  fontSize: number;
  widthOf(text: string): number;
}

/** Where the title and the tick labels of one kind of axis go. */
export interface AxisLabelLayout {
  title(text: string, frame: LabelFrame): PlacedText;
  ticks(ticks: readonly TickLabel[], frame: LabelFrame): PlacedText[];
  /** The width that each number of a scale may have. */
  room?(frame: LabelFrame, hasTitle: boolean): number;
}

/** Ends a text with "..." where it would be longer than the side of the plot that it runs along. */
export function fitted(placed: PlacedText, { area, widthOf }: LabelFrame): PlacedText {
  return { ...placed, text: shorten(placed.text, widthOf, placed.isUpright ? area.height : area.width).text };
}

function uprightTitle(text: string, area: PlotArea, x: number, baseline: CanvasTextBaseline): PlacedText {
  return { text, x: Math.round(x), y: Math.floor(area.bottom / 2), align: 'center', baseline, isUpright: true };
}

function belowPlot(text: string, position: number, align: CanvasTextAlign, frame: LabelFrame): PlacedText {
  return {
    text,
    x: Math.round(frame.area.xAt(position)),
    y: frame.canvasHeight - frame.fontSize,
    align,
    baseline: 'bottom',
  };
}

function besidePlot(ticks: readonly TickLabel[], area: PlotArea, x: number, align: CanvasTextAlign): PlacedText[] {
  return ticks.map(({ text, position }) => ({
    text,
    x,
    y: Math.round(area.yAt(position)) - 1,
    align,
    baseline: 'middle',
  }));
}

const roomIn = (side: number, { fontSize }: LabelFrame, hasTitle: boolean) =>
  side - NUMBER_GAP - (hasTitle ? fontSize + NUMBER_GAP : 0);

/** The scale left of the plot, and its title at the edge of the canvas. */
export const PRIMARY_VALUE_LABELS: AxisLabelLayout = {
  title: (text, { area }) => uprightTitle(text, area, 0, 'top'),
  ticks: (ticks, { area }) => besidePlot(ticks, area, area.x - NUMBER_GAP, 'end'),
  room: (frame, hasTitle) => roomIn(frame.area.x, frame, hasTitle),
};

/** The same on the right. */
export const SECONDARY_VALUE_LABELS: AxisLabelLayout = {
  title: (text, { area, canvasWidth }) => uprightTitle(text, area, canvasWidth, 'bottom'),
  ticks: (ticks, { area }) => besidePlot(ticks, area, area.right + NUMBER_GAP, 'start'),
  room: (frame, hasTitle) => roomIn(frame.canvasWidth - frame.area.right, frame, hasTitle),
};

/** Labels below the ticks, or below every second or third where there is no room for all. */
export const NUMERIC_CATEGORY_LABELS: AxisLabelLayout = {
  title: (text, { area, canvasHeight }) => ({
    text,
    x: Math.round(area.xAt(0.5)),
    y: canvasHeight - TITLE_DESCENT,
    align: 'center',
    baseline: 'alphabetic',
  }),
  ticks(ticks, frame) {
    const labels = ticks.map(({ text, position }) => {
      const length = frame.widthOf(text);
      const placed = belowPlot(text, position, 'center', frame);
      placed.x = clamp(placed.x, length / 2, frame.canvasWidth - length / 2);
      return { placed, start: placed.x - length / 2, length };
    });
    return evenlyThinned(labels, NUMBER_GAP).map(({ placed }) => placed);
  },
  // At least the first and the last have room.
  room: ({ area }) => (area.width - NUMBER_GAP) / 2,
};

/** The last category, then the first and the middle one as far as they stay clear of those before them. */
export const CATEGORY_LABELS: AxisLabelLayout = {
  title: NUMERIC_CATEGORY_LABELS.title,

  ticks(ticks, frame) {
    const { area, widthOf } = frame;
    const count = ticks.length;
    const placed: PlacedText[] = [];
    const free = { left: area.x, right: area.right };
    // The one category of a line is at the plot's edge, where a centred label would be cut.
    if (count === 1 && ticks[0].position === 0) return [belowPlot(ticks[0].text, 0, 'left', frame)];

    if (count > 1) {
      const { text } = ticks[count - 1];
      placed.push(belowPlot(text, 1, 'right', frame));
      free.right -= widthOf(text);
    }
    if (count > 1 && widthOf(ticks[0].text) < free.right - free.left) {
      const { text } = ticks[0];
      placed.push(belowPlot(text, 0, 'left', frame));
      free.left += widthOf(text);
    }
    if (count > MANY_TICKS || (count < MANY_TICKS && count % 2 === 1)) {
      const { text, position } = ticks[Math.floor(count / 2)];
      const [center, reach] = [area.xAt(position), widthOf(text) / 2];
      const isClear = center - reach > free.left && center + reach < free.right;
      if (isClear) placed.push(belowPlot(text, position, 'center', frame));
    }
    return placed;
  },
};
