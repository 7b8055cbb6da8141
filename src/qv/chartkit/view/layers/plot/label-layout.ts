import type { PlotArea } from 'qv/chartkit/view/layers/plot-area';

/** From this many ticks on there is a middle label even when no tick is exactly in the middle. */
const MANY_TICKS = 15;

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
  canvasHeight: number;
  fontSize: number;
  widthOf(text: string): number;
}

/** Where the title and the tick labels of one kind of axis go. */
export interface AxisLabelLayout {
  title(text: string, frame: LabelFrame): PlacedText;
  ticks(ticks: readonly TickLabel[], frame: LabelFrame): PlacedText[];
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

/** Labels at the left edge of the canvas, and the title right of the plot. */
export const PRIMARY_VALUE_LABELS: AxisLabelLayout = {
  title: (text, { area, fontSize }) => uprightTitle(text, area, area.right + fontSize, 'top'),
  ticks: (ticks, { area }) =>
    ticks.map(({ text, position }) => ({
      text,
      x: 0,
      y: Math.round(area.yAt(position)) - 1,
      align: 'start',
      baseline: 'middle',
    })),
};

/** Labels right of the plot, and the title left of it. */
export const SECONDARY_VALUE_LABELS: AxisLabelLayout = {
  title: (text, { area, fontSize }) => uprightTitle(text, area, area.x - fontSize, 'alphabetic'),
  ticks: (ticks, { area }) =>
    ticks.map(({ text, position }) => ({
      text,
      x: area.right + 1,
      y: Math.round(area.yAt(position)),
      align: 'start',
      baseline: 'top',
    })),
};

/** A label below every tick. */
export const NUMERIC_CATEGORY_LABELS: AxisLabelLayout = {
  title: (text, { area, canvasHeight }) => ({
    text,
    x: Math.round(area.xAt(0.5)),
    y: canvasHeight - 3,
    align: 'center',
    baseline: 'alphabetic',
  }),
  ticks: (ticks, frame) => ticks.map(({ text, position }) => belowPlot(text, position, 'center', frame)),
};

/** The last category, then the first and the middle one as far as the width allows. */
export const CATEGORY_LABELS: AxisLabelLayout = {
  title: NUMERIC_CATEGORY_LABELS.title,
  ticks(ticks, frame) {
    const count = ticks.length;
    const placed: PlacedText[] = [];
    let room = frame.area.width;
    const place = ({ text }: TickLabel, position: number, align: CanvasTextAlign, isForced = false) => {
      const width = frame.widthOf(text);
      if (!isForced && width >= room) return;
      placed.push(belowPlot(text, position, align, frame));
      room -= width;
    };

    if (count > 2) place(ticks[count - 1], 1, 'right', true);
    if (count > 1) place(ticks[0], 0, 'left');
    if (count > MANY_TICKS || (count < MANY_TICKS && count % 2 === 1)) {
      const middle = ticks[Math.floor(count / 2)];
      place(middle, middle.position, 'center');
    }
    return placed;
  },
};
