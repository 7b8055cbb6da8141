/** Work that takes no longer than this goes unmentioned. */
const A_MOMENT_MS = 1000;
const CLEAR_LINE = '\r\x1b[K';

/** A line that says how far the packing is. It shows only on a terminal, where it is erased in the end. */
export class ProgressLine {
  private readonly start = performance.now();

  constructor(private readonly terminal = process.stderr) {}

  show(step: string, done?: number): void {
    if (!this.terminal.isTTY || performance.now() - this.start < A_MOMENT_MS) return;
    const percentage = done === undefined ? '' : ` ${Math.floor(done * 100)}%`;
    this.terminal.write(`${CLEAR_LINE}${step}...${percentage}`);
  }

  erase(): void {
    if (this.terminal.isTTY) this.terminal.write(CLEAR_LINE);
  }
}
