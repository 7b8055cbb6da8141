import type { Container, Text } from 'pixi.js-legacy';
import { LineText } from 'platform/scene/line-text';
import type { Rgba32 } from 'qv/chartkit/data/color-forms';
import { paintOf } from 'qv/chartkit/view/dynamic/utils/paint';
import { fitNumbers } from 'qv/chartkit/view/utils/fit-numbers';
import { Environment } from 'qv/environment/environment';
import { PixiUtil } from 'qv/utils/pixi-util';
import { shorten } from 'qv/utils/shorten';

/** 9 points, in pixels. */
export const LABEL_SIZE = 12;
const LEAST_LEGIBLE_SIZE = 9;

/** Where a label's point lies within it, along one direction. */
export const Anchor = { START: 0, MIDDLE: 0.5, END: 1 } as const;

export interface Label {
  text: string;
  x: number;
  y: number;
  /** Both anchors default to the middle. */
  anchorX?: number;
  anchorY?: number;
  color: Rgba32 | undefined;
  alpha?: number;
  size?: number;
  bold?: boolean;
}

export function labelWidth(text: string): number {
  return PixiUtil.getTextWidth(text, `${LABEL_SIZE}px ${Environment.fontFamily()}`);
}

/** A name, cut to a width with "...". */
export function fitLabel(text: string, width: number): string {
  return shorten(text, labelWidth, width).text;
}

/** Makes numbers fit a width in one size. */
export function fitLabels(texts: string[], width: number, size = LABEL_SIZE): { texts: string[]; size: number } {
  const fitted = fitNumbers(texts, labelWidth, width, LEAST_LEGIBLE_SIZE / LABEL_SIZE);
  return { texts: fitted.texts, size: Math.min(LABEL_SIZE * fitted.share, size) };
}

/**
 * Lets a plot draw its labels anew in every pass, like its shapes. The n-th label of a pass reuses the n-th text object,
 * which is rasterised again only if it changed.
 */
export class LabelPool {
  private readonly texts: Text[] = [];
  private shown = 0;

  constructor(private readonly parent: Container) {}

  clear(): void {
    for (const text of this.texts) text.visible = false;
    this.shown = 0;
  }

  add({ text, x, y, anchorX = Anchor.MIDDLE, anchorY = Anchor.MIDDLE, color, alpha = 1, size, bold }: Label): void {
    if (!text || alpha === 0) return;
    const label = this.texts[this.shown++] ?? this.createLabel();
    label.text = text;
    label.style.fill = paintOf(color).color;
    label.style.fontSize = size ?? LABEL_SIZE;
    label.style.fontWeight = bold ? 'bold' : 'normal';
    label.anchor.set(anchorX, anchorY);
    label.position.set(Math.floor(x), Math.floor(y));
    label.alpha = alpha;
    label.visible = true;
  }

  /** Releases the labels' textures. */
  destroy(): void {
    for (const text of this.texts.splice(0)) text.destroy(true);
  }

  private createLabel(): Text {
    const label = new LineText('', { fontFamily: Environment.fontFamily() });
    this.texts.push(this.parent.addChild(label));
    return label;
  }
}
