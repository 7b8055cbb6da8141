import { GravoStyles } from 'qv/widgets/stravel/pixi/gravo-styles';
import { StravelStyles } from 'qv/widgets/stravel/pixi/stravel-styles';

/** A row's background, and the line along its bottom. */
export interface RowColors {
  backgroundColor: number;
  borderColor: number;
  borderOpacity: number;
}

/** The rows of a flat grid alternate; those of a hierarchy darken with their depth. */
export function rowColors(isStriped: boolean, index: number, depth = 1): RowColors {
  const styles = isStriped ? GravoStyles : StravelStyles;
  const stripe = index % 2 === 1 ? GravoStyles.ROW_BACKGROUND : GravoStyles.STICKY_ROW_BACKGROUND;
  return {
    backgroundColor: isStriped ? stripe : styles.getColorAtDepth(depth),
    borderColor: styles.ROW_LINE,
    borderOpacity: styles.ROW_LINE_OPACITY,
  };
}
