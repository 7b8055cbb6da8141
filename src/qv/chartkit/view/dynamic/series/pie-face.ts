import { Container, Graphics } from 'pixi.js-legacy';
import type { Rgba32 } from 'qv/chartkit/data/color-forms';
import { HOLLOW } from 'qv/chartkit/data/parts';
import type { ChartStyleDef } from 'qv/chartkit/view/dynamic/definition/ChartStyleDef';
import {
  POINTER_ANGLE,
  percentLabels,
  TURN,
  type WedgeRecord,
  type Wedges,
} from 'qv/chartkit/view/dynamic/series/geometry/wedges';
import { LABEL_SIZE, LabelPool } from 'qv/chartkit/view/dynamic/utils/label-pool';
import { fillCircle, paintOf } from 'qv/chartkit/view/dynamic/utils/paint';
import { Contrast, contrastOf } from 'qv/styles/contrast';
import { ColorUtil } from 'qv/utils/color-util';
import { getString } from 'qv/utils/localization-string-handler';

/** The radius of the disc with the total. */
export const HUB_RADIUS = 38;

const RING_WIDTH = 5;
const POINTER_LENGTH = 15;
const POINTER_HALF_ANGLE = TURN / 48;
const GLASS_FILL_ALPHA = 0.33;
const GLASS_EDGE_ALPHA = 0.45;

/** 8 points, in pixels. */
const SMALL_LABEL_SIZE = 32 / 3;
const TOTAL_LINE_OFFSET = 10;
const MAX_LABELS = 10;
/** A narrower wedge has a label only while it is selected. */
const LEAST_LABELLED_ANGLE = TURN / 18;
/** How far out the labels stand, in radii. */
const LABEL_DISTANCE = 2 / 3;
const SELECTED_LABEL_DISTANCE = 3 / 4;
/** Half of a label's width, which a small pie keeps free around its hub. */
const HUB_CLEARANCE = 17;
/** For wedges too pale for the style's label colour. */
const DARK_LABEL_COLOR = 0x000000ff;

/** What a pie shows at one moment. */
export interface PiePicture {
  style: ChartStyleDef;
  radius: number;
  rotation: number;
  wedges: Wedges;
  /** The formatted sum. */
  total: string;
}

function wedgeLabelColor(style: ChartStyleDef, { percentage }: WedgeRecord, index: number): Rgba32 {
  const { pieWedgeLabelColor, seriesColorCallback, backgroundColor } = style;
  const { color } = paintOf(seriesColorCallback?.(index));
  const pale = ColorUtil.interpolateColors(paintOf(backgroundColor).color, color, HOLLOW.fillAlpha);
  const contrast = contrastOf(percentage < 0 ? pale : color, paintOf(pieWedgeLabelColor).color);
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
    fillCircle(this.shapes.lineStyle(0), 0, 0, HUB_RADIUS, paintOf(style.pieTotalShadeColor));
    this.glass(style, 0.5).drawCircle(0, 0, HUB_RADIUS);
    this.layoutArrow(picture);

    const line = { x: 0, size: SMALL_LABEL_SIZE };
    const caption = `${getString('veveravod_client.Total')}:`;
    this.labels.add({ ...line, text: caption, y: -TOTAL_LINE_OFFSET, color: style.pieTotalLabelColor });
    this.labels.add({ ...line, text: total, y: TOTAL_LINE_OFFSET, color: style.pieTotalValueLabelColor });
  }

  /** Adds the percentages to what `draw` drew. */
  layoutLabels({ style, radius, rotation, wedges }: PiePicture, selectedIndex: number): void {
    const texts = percentLabels(wedges);
    const leastDistance = Math.min(HUB_RADIUS + HUB_CLEARANCE, (HUB_RADIUS + radius) / 2);
    const isWide = (index: number) => (wedges[index]?.angle ?? 0) >= LEAST_LABELLED_ANGLE;
    const others = [...wedges.keys()].filter((index) => index !== selectedIndex && isWide(index));
    const labelled = [selectedIndex, ...others.slice(0, MAX_LABELS - 1)];
    for (const [index, wedge] of wedges.entries()) {
      if (!wedge || !labelled.includes(index)) continue;
      const selected = index === selectedIndex;
      const distance = Math.max(leastDistance, radius * (selected ? SELECTED_LABEL_DISTANCE : LABEL_DISTANCE));
      this.labels.add({
        text: texts[index],
        x: Math.round(distance * Math.cos(rotation - wedge.mid)),
        y: Math.round(distance * Math.sin(rotation - wedge.mid)),
        color: wedgeLabelColor(style, wedge, index),
        size: selected ? LABEL_SIZE : SMALL_LABEL_SIZE,
        bold: true,
      });
    }
  }

  override destroy(): void {
    this.labels.destroy();
    super.destroy({ children: true });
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
