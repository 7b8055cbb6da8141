import { ComparisonSettings } from 'qv/chartkit/view/comparison/comparison-settings';
import { AlertType } from 'qv/data/alert-type';
import { PixiLabel } from 'qv/ui/pixi-label';
import { ThemeManager } from 'qv/veveravod/client/theme-manager';

/** A small grey label for a figure on a comparison's scale. */
export function createScaleLabel(): PixiLabel {
  const label = new PixiLabel();
  label.style = {
    fontSize: ComparisonSettings.THRESHOLD_LABEL_FONT_SIZE,
    fill: ThemeManager.isLightTheme() ? AlertType.NETURAL_COLOR_TEXT_GS : AlertType.NETURAL_COLOR_DARK_TEXT_GS,
  };
  return label;
}
