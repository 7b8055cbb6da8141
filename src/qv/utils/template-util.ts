/*
 * Importing this module extends the page library's template engine with helper functions, a "loc"
 * converter that looks up localized texts, and an "image_tag" tag that builds image markup. These
 * registrations run once, as side effects of the import, so it must happen before a template that
 * uses them is rendered. The exported object separately fetches template files and marks what it
 * adds to the page with their address, by which it can be removed again.
 */
import dayjs, { type ConfigType } from 'dayjs';
import localizedFormat from 'dayjs/plugin/localizedFormat';
import { escape, mapKeys } from 'es-toolkit';
import { $ } from 'platform/page';
import { Environment } from 'qv/environment/environment';
import { getString } from 'qv/utils/localization-string-handler';
import { register } from 'qv/utils/register';

const PACKAGE_ATTRIBUTE = 'data-template-package';

interface ImageTagProperties {
  retinaSupported?: boolean;
  class?: string;
}

function isRetina(): boolean {
  // Only a ratio of 2 counts: a screen with a ratio of 3 gets the plain file.
  const matchesRatio = (prefix: string) => matchMedia(`(${prefix}device-pixel-ratio: 2)`).matches;
  return devicePixelRatio === 2 || ['', '-webkit-', '-moz-'].some(matchesRatio);
}

function imageTag(fileName: string, properties: ImageTagProperties): string {
  const file = properties.retinaSupported && isRetina() ? fileName.replace(/\.[^.]*$/, '@2x$&') : fileName;
  const source = `${Environment.images_dir.replace(/\/$/, '')}/${file}`;
  const classAttribute = properties.class ? ` class="${escape(properties.class)}"` : '';
  return `<img src="${escape(source)}"${classAttribute} />`;
}

// The default format "lll" in `formatDate` needs this plugin.
dayjs.extend(localizedFormat);

$.views.helpers({
  parseJSON: (text: string) => JSON.parse(text),
  // For expressions written in a template. Never hand it outside text.
  eval: (expression: string) => new Function(`return (${expression});`)(),
  map: (source: Record<string, unknown>, keyMap: Record<string, string>) => mapKeys(source, (_, key) => keyMap[key]),
  merge: (a: object, b: object) => ({ ...a, ...b }),
  getTypeof: (value: unknown) => typeof value,
  formatDate: (date: ConfigType, format = 'lll') => dayjs(date).format(format),
  log: (value: unknown) => console.log(value),
});

$.views.converters('loc', (key: string) => getString(key));

// An arrow function would not do, as the tag's properties arrive through `this`.
$.views.tags('image_tag', function (this: { tagCtx: { props: ImageTagProperties } }, fileName: string) {
  return imageTag(fileName, this.tagCtx.props);
});

/** Gives every template its general helpers when imported, and can put in-page templates into the page. */
export const TemplateUtil = {
  /** @deprecated Import templates instead. */
  loadTemplates(
    addresses: readonly string[],
    keepDetached = false,
    onLoaded?: () => void,
    onError?: (request: JQuery.jqXHR) => void,
  ): void {
    console.warn(
      'WARNING: Using deprecated function TemplateUtil.loadTemplates\n' +
        'Use x-template-include-tag instead for declarative template loading.',
    );
    const requests = addresses.map((url) =>
      $.ajax({ url, dataType: 'text' })
        .done((text: string) => {
          // Without the `true`, script elements would be dropped from the parsed nodes.
          const nodes = $.parseHTML(text, document, true);
          if (!keepDetached) $('<div>').attr(PACKAGE_ATTRIBUTE, url).append(nodes).appendTo(document.body);
        })
        .fail((request) => onError?.(request)),
    );
    // One failed request keeps `onLoaded` from being called, while an empty list calls it at once.
    $.when(...requests).done(() => onLoaded?.());
  },

  /** @deprecated Removes what `loadTemplates` added. */
  unloadTemplates(addresses: readonly string[]): void {
    for (const address of addresses) $(`[${PACKAGE_ATTRIBUTE}="${CSS.escape(address)}"]`).remove();
  },
};

register('qv.utils.TemplateUtil', TemplateUtil);
