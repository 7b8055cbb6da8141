import { ButtonFactory, type FactoryButton } from 'qv/utils/button-factory';
import { getString } from 'qv/utils/localization-string-handler';

/** A navigation-bar button that shows only an icon, and is called by the text of `nameKey`. */
export function iconButton(classes: string, nameKey: string, onTap: () => void): FactoryButton {
  const ariaLabel = getString(nameKey);
  return ButtonFactory.create({ type: ButtonFactory.TYPE_ICON, classes, ariaLabel })
    .attr('title', ariaLabel)
    .on('tap', onTap);
}
