import { Steppable } from 'qv/execution/steppable';

/** One call as a step. The body runs once, even if it throws; what it returns is ignored. */
export class SteppableFunctionCall<Args extends unknown[] = unknown[]> extends Steppable {
  private hasRun = false;

  constructor(
    public body: (...args: Args) => unknown,
    public argArray?: Args | null,
    public thisObject?: unknown,
  ) {
    super();
  }

  override step(): boolean {
    if (!super.step()) return false;
    if (!this.hasRun) {
      this.hasRun = true;
      Reflect.apply(this.body, this.thisObject, this.argArray ?? []);
    }
    return true;
  }
}
