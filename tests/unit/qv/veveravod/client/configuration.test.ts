/*
 * Checks that the app's configuration takes in values from outside: the URL scheme from the
 * hosting page, and the developer options from local storage.
 */
import { Configuration } from 'qv/veveravod/client/configuration';
import { DeveloperOptions } from 'qv/veveravod/client/developer-options';
import { expect, onTestFinished, test } from 'vitest';

test("the shipped configuration loads, with the hosting page's URL scheme", async () => {
  // Has to be set before the configuration is initialized, which is when it is taken over.
  window.globalUrlScheme = 'hosted';
  await Configuration.getInstance().initialize();
  expect(Configuration.getInstance().json).toMatchObject({ AppName: 'Orlani', URL_types: { URL_schemes: 'hosted' } });
});

test('developer options come from storage and go back to it, except for `zpt`', () => {
  const key = 'OrlaniDeveloperOptions';
  onTestFinished(() => localStorage.removeItem(key));
  // Written before the instance is fetched, so that the stored flag is there to be read.
  localStorage.setItem(key, '{"developerMode":true}');
  const options = DeveloperOptions.getInstance();
  options.zpt = true;
  options.rovenV1 = true;
  // The option that was never set is written with its default, and zpt is left out although it is
  // on.
  expect(localStorage.getItem(key)).toBe('{"persistentLogging":false,"developerMode":true,"rovenV1":true}');
  expect(() => new DeveloperOptions()).toThrow('Use static getInstance()');
});
