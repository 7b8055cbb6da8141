import { $ } from 'platform/page';
import { Environment } from 'qv/environment/environment';
import {
  DEFAULT_SUPPORTED_LOCALES,
  determineSupportedLocaleChain,
  localeChainFromAcceptLanguageHeader,
} from 'qv/managers/locales';
import { ResourceManager } from 'qv/managers/resource-manager2';
import { register } from 'qv/utils/register';

declare global {
  /** The table that resource scripts fill, by resource name. Absent unless the page has such scripts. */
  var qvResources: Record<string, unknown> | undefined;
}

const localeChain = localeChainFromAcceptLanguageHeader('en-GB');
const supportedLocaleChain = determineSupportedLocaleChain(localeChain, DEFAULT_SUPPORTED_LOCALES);

/** Resolves when the script has run or has failed to arrive. */
function loadScript(name: string): JQuery.Promise<void> {
  const finished = $.Deferred<void>();
  const script = document.createElement('script');
  script.src = `${Environment.root}${Environment.i18nDir}i18n/${supportedLocaleChain[0]}/${name}.js`;
  script.onload = script.onerror = () => {
    script.remove();
    finished.resolve();
  };
  document.head.append(script);
  return finished.promise();
}

/** The older loader, for resources that are scripts. Its language is fixed; strings come from `ResourceManager`. */
export const LegacyResourceManager = {
  get_localeChain: (): string[] => localeChain,

  get_supportedLocaleChain: (): string[] => supportedLocaleChain,

  /** Calls back once the resources that the page names have been loaded. */
  ready(success: () => void, failure?: () => void): void {
    pageResources.done(() => success()).fail(() => failure?.());
  },

  load(names: readonly string[]): JQuery.Promise<void> {
    return $.when(...names.map(loadScript));
  },

  unload(names: readonly string[]): void {
    const resources = globalThis.qvResources;
    if (resources) for (const name of names) resources[name] = null;
  },
};

const includeTags = document.querySelectorAll<HTMLElement>(`[type="${ResourceManager.RESOURCE_TYPE}"]`);
const pageResources = LegacyResourceManager.load([...includeTags].flatMap((tag) => tag.dataset.src ?? []));

register('qv.managers.ResourceManager', LegacyResourceManager);
