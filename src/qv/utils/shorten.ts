export interface TruncatedText {
  width: number;
  text: string;
}

const ELLIPSIS = '...';

const graphemes = new Intl.Segmenter();

/** Keeps an emoji or a letter whole that consists of several code points. Most texts have none, which is soon found out. */
function charactersOf(text: string): string[] {
  if (!/[^\0-\u02ff]/.test(text)) return [...text];
  return Array.from(graphemes.segment(text), ({ segment }) => segment);
}

/** The longest beginning that fits with the ellipsis, but one character at least. Measures O(log n) times. */
export function shorten(
  text: string,
  widthOf: (text: string) => number,
  maxWidth: number,
  ellipsis = ELLIPSIS,
  alwaysMark = false,
): TruncatedText {
  const measured = (candidate: string) => ({ width: widthOf(candidate), text: candidate });
  const whole = measured(alwaysMark ? text + ellipsis : text);
  if (whole.width <= maxWidth) return whole;

  const characters = charactersOf(text);
  if (characters.length === 1) return whole;
  const beginning = (count: number) => measured(characters.slice(0, count).join('') + ellipsis);
  let fits = 1;
  let tooLong = characters.length;
  while (tooLong - fits > 1) {
    const count = (fits + tooLong) >> 1;
    if (beginning(count).width <= maxWidth) fits = count;
    else tooLong = count;
  }
  return beginning(fits);
}
