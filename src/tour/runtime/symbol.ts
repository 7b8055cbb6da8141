// The animation's format. A symbol is plain data that never changes, so any frame can be drawn in any order.
import type { Motion } from 'tour/runtime/motion';

export type Rectangle = readonly [x: number, y: number, width: number, height: number];
export type Point = readonly [x: number, y: number];

/** A gradient's colours are evenly spaced. */
export type Paint =
  | string
  | { colors: readonly string[]; from: Point; to: Point }
  | { colors: readonly string[]; center: Point; radius: number };

export interface Shape {
  /** SVG path data. */
  path: string;
  fill?: Paint;
  fillRule?: CanvasFillRule;
  /** With round caps and joins. */
  stroke?: { color: string; width: number };
}

/** A stretch of a line of text. */
export interface Run {
  text: string;
  weight: number;
  fill: string;
}

/** Text in the device's typeface, centred in a box. */
export interface Caption {
  lines: readonly Run[][];
  box: Rectangle;
  /** A limit to the font size. */
  size?: number;
  align?: 'left';
  language: string;
}

/** The registration point (`regX`, `regY`) lands on (`x`, `y`), and the rest turns about it. Angles are degrees. */
export interface Pose {
  x: number;
  y: number;
  scale: number;
  rotation: number;
  skewX: number;
  skewY: number;
  regX: number;
  regY: number;
  alpha: number;
}

/** Which of its frames a nested symbol shows: "single" stays on `startPosition`, "synched" runs on from there. */
export interface Playback {
  mode: 'single' | 'synched';
  startPosition: number;
  loop?: boolean;
}

/** From frame `at`, moves the named values to new ones. Changes of the same value must not overlap. */
export interface Move {
  at: number;
  by: Motion;
  to: Partial<Pose>;
}

/** A symbol placed in another one, with its track. */
export interface Instance extends Partial<Pose> {
  symbol: TourSymbol;
  /** In order of time. */
  moves?: readonly Move[];
  /** Keyed by the frame from which each holds. Without any, the symbol shows its frame 0. */
  playback?: Readonly<Record<number, Playback>>;
  /** The stretches in which it is on the stage, ends included. Without any, it always is. */
  shown?: readonly (readonly [first: number, last: number])[];
  /** Draws the symbol once, into a bitmap. Only for symbols of one frame. */
  cached?: boolean;
  shadow?: { color: string; blur: number };
  /** Hears a press on any of the symbol's filled shapes. */
  onPress?: () => void;
}

/** Shapes that are exchanged over time, keyed by the frame from which each set shows. */
export interface StateLayer {
  states: Readonly<Record<number, readonly Shape[]>>;
}

export type Layer = Shape | Caption | Instance | StateLayer;

/** A drawing with a timeline of its own. */
export interface TourSymbol {
  /** Encloses the whole drawing; a bitmap cache holds nothing beyond it. */
  nominalBounds: Rectangle;
  /** From back to front. */
  layers: readonly Layer[];
  /** The number of frames; one if omitted. */
  duration?: number;
  /** A path to which all the layers are clipped. */
  mask?: string;
  labels?: Readonly<Record<string, number>>;
}
