// GlobalTemplateUtil exports nothing: importing it gives every template the helpers for texts.
import { $ } from 'platform/page';
import { ViewType } from 'qv/data/view-type';
import { getString, LocalizationStringHandler } from 'qv/utils/localization-string-handler';
import { PublisherHelpUtil } from 'qv/utils/publisher-help-util';

// Until the bundles arrive, templates show the last segment of each key.
const strings = LocalizationStringHandler.getInstance();
if (!strings.initialized) strings.keys = {};

$.views.helpers({
  getString,
  getVeveravodHelpButton: PublisherHelpUtil.getVeveravodHelpButton,
  debugView: () => {},
  toString: (value: unknown) => (typeof value === 'object' ? JSON.stringify(value) : value),
  String: {
    replace: (text: string, pattern: string | RegExp, replacement: string) => text.replace(pattern, replacement),
    toLowerCase: (text: string) => text.toLowerCase(),
    classify: ViewType.classify,
  },
});
