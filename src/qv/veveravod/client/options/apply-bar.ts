import { TemplateNavigationItem } from 'qv/ui/template-navigation-item';
import { getString } from 'qv/utils/localization-string-handler';
import barTemplate from 'templates/qv/veveravod/client/filters/filters-navigation-item.html';

/** The keys of such a bar's event map. */
export const TAP_CLOSE = 'tap .part-action-close';
export const TAP_CANCEL = 'tap .part-action-cancel';

/** A bar with a finishing button on the right, "Apply" by default. It has a Cancel button only with a label for it. */
export function createApplyBar(labels: { title?: string; closeLabel?: string; cancelLabel?: string } = {}) {
  const tmplModel = { title: '', hasCloseButton: true, closeLabel: getString('Apply'), ...labels };
  return new TemplateNavigationItem({ tmpl: barTemplate, tmplModel });
}
