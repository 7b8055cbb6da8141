import { TemplateNavigationItem } from 'qv/ui/template-navigation-item';
import { getString } from 'qv/utils/localization-string-handler';
import barTemplate from 'templates/qv/veveravod/client/filters/filters-navigation-item.html';

/** The keys of such a bar's event map. */
export const TAP_CLOSE = 'tap .part-action-close';
export const TAP_CANCEL = 'tap .part-action-cancel';

interface ApplyBarLabels {
  title?: string;
  /** Tells screen readers what a bar without a title is about. */
  name?: string;
  closeLabel?: string;
  cancelLabel?: string;
}

/** A bar with a finishing button on the right, "Apply" by default. It has a Cancel button only with a label for it. */
export function createApplyBar(labels: ApplyBarLabels = {}) {
  const tmplModel = { title: '', hasCloseButton: true, closeLabel: getString('Apply'), ...labels };
  return new TemplateNavigationItem({ tmpl: barTemplate, tmplModel });
}
