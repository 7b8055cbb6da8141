import { sortBy } from 'es-toolkit';
import { Container, Graphics } from 'pixi.js-legacy';
import type { Rgba32 } from 'qv/chartkit/data/color-forms';
import { HOLLOW } from 'qv/chartkit/data/parts';
import type { IChartData } from 'qv/chartkit/view/dynamic/data/IChartData';
import type { ChartStyleDef } from 'qv/chartkit/view/dynamic/definition/ChartStyleDef';
import {
  POINTER_ANGLE,
  percentLabels,
  TURN,
  type WedgeRecord,
  type Wedges,
} from 'qv/chartkit/view/dynamic/series/geometry/wedges';
import { fitLabels, LABEL_SIZE, type Label, LabelPool, labelWidth } from 'qv/chartkit/view/dynamic/utils/label-pool';
import { fillCircle, paintOf } from 'qv/chartkit/view/dynamic/utils/paint';
import { Contrast, contrastOf } from 'qv/styles/contrast';
import { ColorUtil } from 'qv/utils/color-util';
import { getString } from 'qv/utils/localization-string-handler';

/** The radius of the disc with the total. */
const HUB_RADIUS = 38;
/** Half of a label's width, which stays free around the hub. */
const HUB_CLEARANCE = 17;
/** In a smaller pie, the hub would leave no room for the percentages. */
const LEAST_RADIUS_WITH_HUB = HUB_RADIUS + 2 * HUB_CLEARANCE;

const RING_WIDTH = 5;
const POINTER_LENGTH = 15;
const POINTER_HALF_ANGLE = TURN / 48;
const GLASS_FILL_ALPHA = 0.33;
const GLASS_EDGE_ALPHA = 0.45;

/** 8 points, in pixels. */
const SMALL_LABEL_SIZE = 32 / 3;
const TOTAL_LINE_OFFSET = 10;
/** The width of the hub at the total's line. */
const TOTAL_WIDTH = 68;
const MAX_LABELS = 10;
/** A narrower wedge has a label only while it is selected. */
const LEAST_LABELLED_ANGLE = TURN / 18;
/** How far out the labels stand, in radii. */
const LABEL_DISTANCE = 2 / 3;
const SELECTED_LABEL_DISTANCE = 3 / 4;
/** From the rim to the middle of the selected label, which stands below the pointer. */
const POINTER_CLEARANCE = POINTER_LENGTH + 7;
/** For wedges too pale for the style's label colour. */
const DARK_LABEL_COLOR = 0x000000ff;
/** What the plate of a label adds to its size. */
const PLATE_PADDING = { x: 10, y: 4 };

/** What a pie shows at one moment. */
export interface PiePicture {
  style: ChartStyleDef;
  radius: number;
  rotation: number;
  wedges: Wedges;
  /** The formatted sum, where there is one. */
  total?: string;
  formatShare: IChartData['formatShare'];
}

/** 0 in a pie without a hub. */
export function hubRadiusOf(radius: number): number {
  return radius < LEAST_RADIUS_WITH_HUB ? 0 : HUB_RADIUS;
}

type WedgeLabel = Label & { size: number };

const widthOf = ({ text, size }: WedgeLabel) => (labelWidth(text) * size) / LABEL_SIZE;

/** Whether two percentages, which are placed by their middles, would crowd each other. */
function overlap(a: WedgeLabel, b: WedgeLabel): boolean {
  const isBeside = Math.abs(a.x - b.x) >= (widthOf(a) + widthOf(b)) / 2;
  return !isBeside && Math.abs(a.y - b.y) < (a.size + b.size) / 2;
}

/** What a wedge's label stands on. */
function wedgeFaceColor({ seriesColorCallback, backgroundColor }: ChartStyleDef, wedge: WedgeRecord, index: number) {
  const { color } = paintOf(seriesColorCallback?.(index));
  if (wedge.percentage >= 0) return color;
  return ColorUtil.interpolateColors(paintOf(backgroundColor).color, color, HOLLOW.fillAlpha);
}

function wedgeLabelColor({ pieWedgeLabelColor }: ChartStyleDef, faceColor: number): Rgba32 {
  const contrast = contrastOf(faceColor, paintOf(pieWedgeLabelColor).color);
  return contrast >= Contrast.SMALL_TEXT ? pieWedgeLabelColor : DARK_LABEL_COLOR;
}

/** The display objects of a pie, around its centre. */
export class PieFace extends Container {
  private readonly shapes = this.addChild(new Graphics());
  private readonly labels = new LabelPool(this);

  draw(picture: PiePicture): void {
    const { style, radius, wedges, total } = picture;
    this.shapes.clear();
    this.labels.clear();
    this.glass(style, 0.5).drawCircle(0, 0, radius + RING_WIDTH);
    for (const [index, wedge] of wedges.entries()) if (wedge) this.drawWedge(wedge, index, picture);
    // Over the neighbours, which would cover half of an edge.
    for (const [index, wedge] of wedges.entries()) if (wedge) this.drawWedgeEdge(wedge, index, picture);
    if (hubRadiusOf(radius) > 0) this.drawHub(style, total);
    this.layoutArrow(picture);
  }

  /** Adds the percentages to what `draw` drew. */
  layoutLabels({ style, radius, rotation, wedges, formatShare }: PiePicture, selectedIndex: number): void {
    const texts = percentLabels(wedges, formatShare);
    const besideHub = hubRadiusOf(radius) > 0 ? HUB_RADIUS + HUB_CLEARANCE : 0;
    const distance = Math.max(besideHub, radius * LABEL_DISTANCE);
    const selectedDistance = Math.min(radius - POINTER_CLEARANCE, radius * SELECTED_LABEL_DISTANCE);
    const isWide = (index: number) => (wedges[index]?.angle ?? 0) >= LEAST_LABELLED_ANGLE;
    const others = [...wedges.keys()].filter((index) => index !== selectedIndex && isWide(index));
    const labelled = [selectedIndex, ...others.slice(0, MAX_LABELS - 1)];
    const labels = labelled.flatMap((index) => {
      const wedge = wedges[index];
      if (!wedge) return [];
      const selected = index === selectedIndex;
      const fromCentre = selected ? selectedDistance : distance;
      const faceColor = wedgeFaceColor(style, wedge, index);
      const label = {
        text: texts[index],
        x: Math.round(fromCentre * Math.cos(rotation - wedge.mid)),
        y: Math.round(fromCentre * Math.sin(rotation - wedge.mid)),
        color: wedgeLabelColor(style, faceColor),
        size: selected ? LABEL_SIZE : SMALL_LABEL_SIZE,
        bold: true,
      };
      // Only the selected wedge may be so narrow.
      if (selected && 2 * fromCentre * Math.sin(wedge.angle / 2) < widthOf(label)) this.drawPlate(label, faceColor);
      return { index, label };
    });
    // In a small pie, even wide wedges are close together.
    const shown: typeof labels = [];
    for (const entry of labels) if (!shown.some(({ label }) => overlap(label, entry.label))) shown.push(entry);
    for (const { label } of sortBy(shown, ['index'])) this.labels.add(label);
  }

  override destroy(): void {
    this.labels.destroy();
    super.destroy({ children: true });
  }

  private drawHub(style: ChartStyleDef, total?: string): void {
    fillCircle(this.shapes.lineStyle(0), 0, 0, HUB_RADIUS, paintOf(style.pieTotalShadeColor));
    this.glass(style, 0.5).drawCircle(0, 0, HUB_RADIUS);
    if (total === undefined) return;
    const line = { x: 0, size: SMALL_LABEL_SIZE };
    const caption = getString('Caption', getString('veveravod_client.Total'));
    const { texts, size } = fitLabels([total], TOTAL_WIDTH, SMALL_LABEL_SIZE);
    this.labels.add({ ...line, text: caption, y: -TOTAL_LINE_OFFSET, color: style.pieTotalLabelColor });
    this.labels.add({ ...line, text: texts[0], y: TOTAL_LINE_OFFSET, color: style.pieTotalValueLabelColor, size });
  }

  /** Keeps a label that is wider than its wedge apart from the neighbours. */
  private drawPlate(label: WedgeLabel, color: number): void {
    const [width, height] = [widthOf(label) + PLATE_PADDING.x, label.size + PLATE_PADDING.y];
    this.shapes
      .lineStyle(0)
      .beginFill(color)
      .drawRoundedRect(label.x - width / 2, label.y - height / 2, width, height, height / 2)
      .endFill();
  }

  private drawWedge(wedge: WedgeRecord, index: number, picture: PiePicture): void {
    const { color, alpha } = paintOf(picture.style.seriesColorCallback?.(index));
    this.shapes.lineStyle(0).beginFill(color, wedge.percentage < 0 ? alpha * HOLLOW.fillAlpha : alpha);
    this.outline(wedge, picture).endFill();
  }

  private drawWedgeEdge(wedge: WedgeRecord, index: number, picture: PiePicture): void {
    if (wedge.percentage > 0) return;
    const { color, alpha } = paintOf(picture.style.seriesColorCallback?.(index));
    this.shapes.lineStyle(HOLLOW.edge, color, alpha);
    this.outline(wedge, picture);
  }

  private outline({ start, end }: WedgeRecord, { radius, rotation }: PiePicture): Graphics {
    return this.shapes
      .moveTo(0, 0)
      .arc(0, 0, radius, rotation - end, rotation - start)
      .closePath();
  }

  private layoutArrow({ style, radius }: PiePicture): void {
    this.glass(style, 1)
      .moveTo(0, POINTER_LENGTH - radius)
      .arc(0, 0, radius, -POINTER_ANGLE - POINTER_HALF_ANGLE, -POINTER_ANGLE + POINTER_HALF_ANGLE)
      .closePath()
      .endFill();
  }

  /** Begins one of the translucent shapes: the ring, the hub or the pointer. */
  private glass(style: ChartStyleDef, edgeWidth: number): Graphics {
    const { color } = paintOf(style.pieTotalLabelBgColor);
    return this.shapes.lineStyle(edgeWidth, color, GLASS_EDGE_ALPHA).beginFill(color, GLASS_FILL_ALPHA);
  }
}
