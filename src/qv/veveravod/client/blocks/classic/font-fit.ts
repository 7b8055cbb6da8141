import { clamp } from 'es-toolkit';

/** The size at which a text is measured. */
const REFERENCE_SIZE = 40;
/** Keeps a text that fills its box off the edges. */
const SLACK = 0.1;

/** Gives a text the font size, within limits, at which it nearly fills the box's width. Without a width, it waits. */
export function fitFont($text: JQuery, $box: JQuery, minimum: number, maximum: number): void {
  const room = $box.width();
  if (!room) return;
  const width = $text.css('font-size', `${REFERENCE_SIZE}px`).width() || 1;
  $text.css('font-size', `${clamp(Math.round(REFERENCE_SIZE * (room / width - SLACK)), minimum, maximum)}px`);
}
