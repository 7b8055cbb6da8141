/*
 * Checks, for the light and the dark style set alike, that text colours stand out enough from the
 * grounds behind them.
 */
import { range } from 'es-toolkit';
import { Color } from 'pixi.js-legacy';
import { Contrast, contrastOf } from 'qv/styles/contrast';
import { DARK_STYLES, LIGHT_STYLES } from 'qv/widgets/stravel/pixi/stravel-styles';
import { expect, test } from 'vitest';

test.each(Object.entries({ light: LIGHT_STYLES, dark: DARK_STYLES }))(
  'all texts of the %s grid can be read',
  (_, styles) => {
    const { ROW_FONT_COLOR, STICKY_ROW_FONT_COLOR, NEGATIVE_DATA_FONT_COLOR, LINK_COLOR } = styles;
    // Crosses four colours with depths 1 to 6, as range leaves out its end, so each style set
    // yields 24 pairs before the column header adds one.
    const onRows = [ROW_FONT_COLOR, STICKY_ROW_FONT_COLOR, NEGATIVE_DATA_FONT_COLOR, LINK_COLOR].flatMap((color) =>
      range(1, 7).map((depth) => ({ color, ground: styles.getColorAtDepth(depth) })),
    );
    const texts = [...onRows, { color: styles.COLUMN_HEADER_FONT_COLOR, ground: styles.COLUMN_HEADER_BACKGROUND }];
    expect(
      texts.filter(({ color, ground }) => contrastOf(ground, new Color(color).toNumber()) < Contrast.SMALL_TEXT),
    ).toEqual([]);
  },
);
