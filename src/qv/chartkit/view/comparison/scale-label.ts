import { ComparisonSettings } from 'qv/chartkit/view/comparison/comparison-settings';
import { AlertType } from 'qv/data/alert-type';
import { forSkin } from 'qv/styles/skin';
import { PixiLabel } from 'qv/ui/pixi-label';

/** A small grey label for a figure on a comparison's scale. */
export function createScaleLabel(): PixiLabel {
  const label = new PixiLabel();
  label.style = {
    fontSize: ComparisonSettings.THRESHOLD_LABEL_FONT_SIZE,
    fill: forSkin({ LIGHT: AlertType.NETURAL_COLOR_TEXT_GS, DARK: AlertType.NETURAL_COLOR_DARK_TEXT_GS }),
  };
  return label;
}
