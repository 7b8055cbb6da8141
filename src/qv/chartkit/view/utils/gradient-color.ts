import type { RgbChannels } from 'qv/chartkit/data/color-forms';
import { CHANNEL_MAX } from 'qv/chartkit/src/utils/tq-color-util';

/** One stop of a gradient: a CSS colour and its place, from 0 to 1. */
export class GradientColorStep {
  constructor(
    readonly color: string,
    readonly ratio: number,
  ) {}
}

type RecordStep = [color: RgbChannels, alpha: number, ratio: number, scale?: boolean];
type ChannelStep = [red: number, green: number, blue: number, alpha: number, ratio: number, scale?: boolean];

function isChannelStep(step: RecordStep | ChannelStep): step is ChannelStep {
  return typeof step[0] === 'number';
}

function toChannelStep([{ r, g, b }, alpha, ratio, scale]: RecordStep): ChannelStep {
  return [r, g, b, alpha, ratio, scale];
}

/** A gradient's stops, independent of any canvas. */
export class GradientColor {
  readonly steps: GradientColorStep[] = [];

  /** Appends a stop, unless its ratio lies outside 0 to 1. Channels are 0 to 1, or 0 to 255 with `scale` false. */
  addStep(...step: RecordStep | ChannelStep): void {
    const [red, green, blue, alpha, ratio, scale = true] = isChannelStep(step) ? step : toChannelStep(step);
    if (!(ratio >= 0 && ratio <= 1)) return;
    const channels = [red, green, blue].map((channel) => (scale ? Math.round(channel * CHANNEL_MAX) : channel));
    this.steps.push(new GradientColorStep(`rgba(${channels.join(',')},${alpha})`, ratio));
  }
}
