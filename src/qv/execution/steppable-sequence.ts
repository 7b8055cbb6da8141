import { Steppable } from 'qv/execution/steppable';

/** Steppables that run one after the other. Steps may be added while it runs. */
export class SteppableSequence extends Steppable {
  private index = 0;

  constructor(public steps: Steppable[] = []) {
    super();
  }

  override get progress(): number {
    return this.index / (this.steps.length || 1) + this.getNestedProgress() / 10;
  }

  /** Answers the new number of steps. */
  push(step: Steppable): number {
    return this.steps.push(step);
  }

  override step(): boolean {
    if (!super.step()) return false;
    if (this.steps[this.index]?.step()) this.index++;
    return this.index >= this.steps.length;
  }
}
