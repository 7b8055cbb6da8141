import { register } from 'qv/utils/register';

const DEFAULT_PROGRESS_DEPTH = 4;

/**
 * Work that advances in short steps. A subclass's `step` calls this one first, and goes on with its own work only
 * when that answers true.
 */
export class Steppable {
  private readonly nested: { steppable: Steppable; callback?: (() => void) | null }[] = [];

  /** The fraction done, where the work can tell. */
  get progress(): number | undefined {
    return undefined;
  }

  /** Advances by one step, and answers whether the work is done. */
  step(): boolean {
    const latest = this.nested.at(-1);
    if (!latest) return true;
    if (!latest.steppable.step()) return false;
    this.nested.splice(this.nested.lastIndexOf(latest), 1);
    latest.callback?.();
    return true;
  }

  /** Queues work that is stepped before this one's own, the latest first. */
  queueNested(steppable: Steppable, callback?: (() => void) | null): void {
    this.nested.push({ steppable, callback });
  }

  /** The progress of the nested work, each level worth a tenth of the one before. A depth of 0 means all levels. */
  getNestedProgress(depth = DEFAULT_PROGRESS_DEPTH): number {
    let sum = 0;
    for (const [level, { steppable }] of this.nested.slice(0, depth || undefined).entries()) {
      if (!steppable.progress) break;
      sum += steppable.progress / 10 ** (level + 1);
    }
    return sum;
  }
}

register('qv.execution.Steppable', Steppable);
