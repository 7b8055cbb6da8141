import { ResourceManager } from 'qv/managers/resource-manager2';

/** Loads the real string bundles of a language, as the start-up does. */
export async function loadStrings(language = 'en'): Promise<void> {
  const resources = ResourceManager.getInstance();
  resources.localeChain = [language];
  resources.supportedLocales = 'en es de fr it ja ko pt ru tr zh zh-tw en-XA'.split(' ');
  resources.unload();
  await resources.load(['_root', 'veveravod_client']);
}
