import { sumBy } from 'es-toolkit';
import type { Caption, Run } from 'tour/runtime/symbol';

const TYPEFACES = '-apple-system, "Segoe UI", Roboto, Inter, Arial, sans-serif';
/** Lines are measured at this font size. */
const EM = 100;
const LINE_HEIGHT = 1.2;
/** A capital's. It fills a box, as in English; accents and tails reach out. */
const LETTER_HEIGHT = 0.73;

/** Sets a caption as large as its capitals fit into the box. */
export function paintCaption(context: CanvasRenderingContext2D, caption: Caption): void {
  const { lines, box, size: largest = Number.POSITIVE_INFINITY, align, language } = caption;
  const [x, y, width, height] = box;
  const useFont = ({ text, weight }: Run, size: number) => {
    context.font = `${weight} ${size}px ${TYPEFACES}`;
    return context.measureText(text).width;
  };
  // Japanese and Chinese draw some characters differently.
  context.canvas.lang = language;
  const lengths = lines.map((runs) => sumBy(runs, (run) => useFont(run, EM)) / EM);
  const tallness = LETTER_HEIGHT + (lines.length - 1) * LINE_HEIGHT;
  const size = Math.min(largest, width / Math.max(...lengths), height / tallness);

  context.textBaseline = 'middle';
  for (const [row, runs] of lines.entries()) {
    let left = align === 'left' ? x : x + (width - lengths[row] * size) / 2;
    const middle = y + height / 2 + (row - (lines.length - 1) / 2) * LINE_HEIGHT * size;
    for (const run of runs) {
      const advance = useFont(run, size);
      context.fillStyle = run.fill;
      context.fillText(run.text, left, middle);
      left += advance;
    }
  }
}
