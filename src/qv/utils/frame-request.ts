/** Work for the next animation frame that is done once however often it is asked for. */
export class FrameRequest {
  private id: number | null = null;

  constructor(private readonly work: () => void) {}

  get isPending(): boolean {
    return this.id !== null;
  }

  request(): void {
    this.id ??= requestAnimationFrame(() => {
      this.id = null;
      this.work();
    });
  }

  cancel(): void {
    if (this.id !== null) cancelAnimationFrame(this.id);
    this.id = null;
  }
}
