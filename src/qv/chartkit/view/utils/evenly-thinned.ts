import { range } from 'es-toolkit';

/** A text along an axis, in pixels. */
interface Extent {
  start: number;
  length: number;
}

/** Labels that shrank until they just fit may overlap by what rounding adds. */
const ROUNDING = 0.01;

/** All the labels of a scale, or else every second, every third and so on, such that the gap is kept between them. */
export function evenlyThinned<Label extends Extent>(labels: readonly Label[], gap: number): Label[] {
  const every = (stride: number) => labels.filter((_label, index) => index % stride === 0);
  const isClear = ({ start }: Label, index: number, kept: Label[]) =>
    index === 0 || kept[index - 1].start + kept[index - 1].length + gap <= start + ROUNDING;
  return every(range(1, labels.length).find((stride) => every(stride).every(isClear)) ?? labels.length);
}
