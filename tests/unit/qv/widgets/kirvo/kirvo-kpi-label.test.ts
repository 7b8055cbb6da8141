/*
 * Renders a label with different icon options and asks the browser whether the icon is seen, takes
 * up room and comes first, with the stylesheets loaded because they can affect the answer.
 */
import { setProperties } from 'platform/set-properties';
import 'css/base.css';
import 'css/kirvo/tile.css';
import { Icon } from 'qv/ui/icon';
import { KirvoKpiLabel } from 'qv/widgets/kirvo/kirvo-kpi-label';
import { expect, onTestFinished, test } from 'vitest';

const UP = Icon.TREND_ARROW_UP;

test.each([
  { options: {}, type: UP, icon: { isVisible: true, hasRoom: true, isFirst: false } },
  { options: { iconPosition: 'LEFT_ICONS' }, type: UP, icon: { isVisible: true, isFirst: true } },
  { options: { trendIcons: false }, type: UP, icon: { isVisible: false, hasRoom: false } },
  { options: {}, type: undefined, icon: { isVisible: false, hasRoom: false } },
  { options: { maintainIconPosition: true }, type: undefined, icon: { isVisible: false, hasRoom: true } },
] as const)('with $options, the icon $type is $icon', ({ options, type, icon }) => {
  const label = setProperties(new KirvoKpiLabel(options), { text: 'Sales', visibleIcon: type });
  // An element outside the document never counts as visible, so the label is attached before
  // measuring.
  document.body.append(label.el);
  onTestFinished(() => label.destroy().el.remove());
  label.validate();
  const element = label.el.querySelector('.font-icon');
  expect({
    isVisible: element?.checkVisibility({ visibilityProperty: true }),
    hasRoom: element?.checkVisibility(),
    isFirst: element === label.el.firstElementChild,
  }).toMatchObject(icon);
});
