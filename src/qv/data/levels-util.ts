import type { LevelRecord } from 'platform/engine-protocol/configuration';

const isShown = (level: LevelRecord) => !level.hidden;

export const LevelsUtil = {
  /** The levels to hide when the one at `current` is the deepest shown: all below it, and those the user hid. */
  getHiddenLevelIDs(levels: readonly LevelRecord[], current: number): string[] {
    const hiddenAbove = levels.slice(0, current + 1).filter((level) => level.hidden);
    return [...levels.slice(current + 1), ...hiddenAbove.reverse()].map((level) => level.id);
  },

  /** The nearest level that is not hidden, looking upwards first. */
  validateCurrentLevel(levels: readonly LevelRecord[], current: number): number {
    const above = levels.slice(0, current + 1).findLastIndex(isShown);
    return above >= 0 ? above : Math.max(0, levels.findIndex(isShown));
  },
};
