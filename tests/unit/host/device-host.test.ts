/*
 * Checks the browser's replacements for device services, called through the native bridge or as
 * plugins. useDeviceHost sets up the host for the tests and adds an Echo service for those of the
 * bridge. Services answer through promises, callbacks or raised device events, and dialogs are
 * looked up in the document, where the tests poll until they have closed or opened again.
 */
import { toMailtoLink } from 'host/email-composer';
import { installSamples } from 'host/files/samples';
import { legacyDatabases } from 'host/legacy-databases';
import { settings } from 'host/settings';
import { requirePlugin } from 'platform/native';
import { onDeviceEvent, raiseDeviceEvent } from 'platform/native/events';
import { FileUtil } from 'qv/utils/file-util';
import { NativeCallUtil } from 'qv/utils/native-call-util';
import { installTestDevice, useDeviceHost } from 'support/device';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

useDeviceHost({
  Echo: {
    say: (...args) => args,
    fail() {
      throw new Error('No.');
    },
  },
});

test('the bridge carries JSON', async () => {
  // JSON drops the undefined property and the function, and turns an undefined argument into null;
  // toStrictEqual would notice a key left behind with the value undefined.
  const answer = await NativeCallUtil.call('Echo', 'say', { absent: undefined, none: null, run() {} }, undefined);
  expect(answer).toStrictEqual([{ none: null }, null]);
});

test.each([
  ['Echo', 'fail', 'No.'],
  ['Echo', 'toString', 'Unknown action of Echo: toString'],
  ['Nobody', 'say', 'Unknown service: Nobody'],
])('%s.%s fails with a text', async (service, action, reason) => {
  // The rejection is the bare text, not an Error. toString exists on ordinary objects, so the
  // lookup of actions must not reach inherited methods.
  await expect(NativeCallUtil.call(service, action)).rejects.toBe(reason);
});

test('"deviceready" reaches early and late listeners once each', () => {
  const [early, late] = [vi.fn(), vi.fn()];
  onDeviceEvent('deviceready', early);
  raiseDeviceEvent('deviceready');
  onDeviceEvent('deviceready', late);
  expect(late).toHaveBeenCalledOnce();
  raiseDeviceEvent('deviceready');
  expect([early.mock.calls.length, late.mock.calls.length]).toEqual([1, 1]);
});

test('the device keeps its id, and its connection follows the browser', () => {
  const { uuid } = requirePlugin('device');
  installTestDevice();
  expect(requirePlugin('device').uuid).toBe(uuid);

  vi.spyOn(navigator, 'onLine', 'get').mockReturnValueOnce(true).mockReturnValueOnce(false);
  expect([requirePlugin('connection').type, requirePlugin('connection').type]).toEqual(['wifi', 'none']);
});

test('a sample is tried twice; then all are installed together or none, and only once', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // This interval stays real, because only the timeouts are faked; it moves them on by a second
  // every 5 ms, so that waiting for a silent server ends quickly.
  const clock = setInterval(() => vi.advanceTimersByTime(1000), 5);
  onTestFinished(() => {
    clearInterval(clock);
    vi.useRealTimers();
  });
  const samples = async () => {
    // The installation is not awaited, so the listing has to wait for it by itself.
    installSamples();
    return (await FileUtil.readDirectory('app_samples')).map((entry) => entry.name);
  };
  vi.spyOn(console, 'warn').mockReturnValue();
  const fetch = vi.spyOn(window, 'fetch').mockImplementation(async () => new Response('bytes'));
  const staySilent: typeof window.fetch = (_address, { signal } = {}) =>
    new Promise((_resolve, reject) => signal?.addEventListener('abort', () => reject(signal.reason)));

  // Silence and then a network error use up both tries of one sample, so nothing is installed; in
  // the next round a single failure is made good by the second try.
  fetch.mockImplementationOnce(staySilent).mockRejectedValueOnce(new TypeError('Offline'));
  expect(await samples()).toEqual([]);
  fetch.mockImplementationOnce(staySilent);
  expect(await samples()).toEqual(settings.samples);
  fetch.mockClear();
  expect(await samples()).toEqual(settings.samples);
  expect(fetch).not.toHaveBeenCalled();
});

test('the date chooser answers only a confirmed day within its limits', async () => {
  const onChosen = vi.fn();
  const options = { date: new Date(2024, 1, 28, 23), mode: 'date', maxDate: new Date(2024, 2, 1).getTime() } as const;
  const [field, confirm] = [page.getByLabelText(/2024/), page.getByRole('button', { name: 'OK' })];

  requirePlugin('datePicker').show(options, onChosen);
  await expect.element(field).toHaveValue('2024-02-28');
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect.poll(() => document.querySelector('dialog')).toBeNull();

  requirePlugin('datePicker').show(options, onChosen);
  // Months count from zero, so the limit is 1 March: confirming 2 March gives no answer and leaves
  // the chooser open for the next entry. The answer for 29 February is midnight, without the 23
  // hours of the starting date.
  await field.fill('2024-03-02');
  await confirm.click();
  await field.fill('2024-02-29');
  await confirm.click();
  expect(onChosen.mock.calls).toEqual([[new Date(2024, 1, 29)]]);
});

test('the app hears nothing of the presses and keys in the date chooser, and Back closes only the chooser', async () => {
  const heard: string[] = [];
  const listening = new AbortController();
  onTestFinished(() => listening.abort());
  for (const type of ['mousedown', 'keydown', 'backbutton']) {
    document.addEventListener(type, () => heard.push(type), { signal: listening.signal });
  }

  const leavings = [
    () => page.getByRole('button', { name: 'Cancel' }).click(),
    () => userEvent.keyboard('{Escape}'),
    () => raiseDeviceEvent('backbutton'),
  ];
  for (const leave of leavings) {
    requirePlugin('datePicker').show({ date: new Date(), mode: 'date' }, () => heard.push('a choice'));
    await leave();
    await expect.poll(() => document.querySelector('dialog')).toBeNull();
  }
  // With no chooser open, Back reaches the document again; this is the single event that may be
  // heard.
  raiseDeviceEvent('backbutton');
  expect(heard).toEqual(['backbutton']);
});

test('a page without a close button stays, also where browsers let Escape close it', async () => {
  const sheet = requirePlugin('inAppBrowser').open('/help/index.html', '_blank', 'hidecancel=yes');
  const dialog = document.querySelector<HTMLDialogElement>('.host-browser');
  // Has the effect of a browser that closes the dialog on Escape. The reopening may come a little
  // later, hence the poll, while closing the sheet takes the dialog out of the document at once.
  dialog?.close();
  await expect.poll(() => dialog?.open).toBe(true);
  sheet.close();
  expect(dialog?.isConnected).toBe(false);
});

test('secure storage reports a text that it cannot store, and goes on working', async () => {
  const secure = (action: string, ...args: string[]) => NativeCallUtil.call('SecureStorage', action, 'name', ...args);
  await secure('set', 'kept');
  // Throws from within put, before there is a request that could fail, so the error has to be
  // caught around the call as well.
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementationOnce(() => {
    throw new DOMException('Keys cannot be stored here.', 'DataCloneError');
  });
  await expect(secure('set', 'lost')).rejects.toBe('Keys cannot be stored here.');
  expect(await secure('get')).toBe('kept');
  await secure('remove');
  expect(await secure('get')).toBeNull();
});

test('an HTML e-mail becomes a link with its text, and no field can add another', () => {
  const body =
    '<h1>Hi</h1>\n<p><b>Q&amp;A</b><br> <a href="https://a/?x=1">https://a/?x=1</a></p><a href="https://b/">Us</a>';
  // An unescaped question mark in the address would begin the fields and add a bcc; an unescaped
  // ampersand would cut the subject down to R.
  const link = new URL(toMailtoLink({ to: ['a@example.com?bcc=c'], subject: 'R&D?cc=x', body, isHtml: true }));
  expect(link.pathname).toBe('a@example.com%3Fbcc%3Dc');
  // A heading or paragraph is followed by an empty line, and br gives one line break; a link adds
  // its address in brackets unless its text is that address already.
  expect(Object.fromEntries(link.searchParams)).toEqual({
    subject: 'R&D?cc=x',
    body: 'Hi\r\n\r\nQ&A\r\nhttps://a/?x=1\r\n\r\nUs (https://b/)',
  });
});

test('the database plugin finds only the databases that it was given', async () => {
  const options = { name: '/old.db', location: 'default', createFromLocation: 0 } as const;
  await expect(requirePlugin('sqlite').openDatabase(options)).rejects.toThrow('no database');

  // The map leads from database name to table name to rows, and the query gives back the rows of
  // the table it names.
  const database = await legacyDatabases({ '/old.db': { ItemTable: [{ key: 'a' }] } }).openDatabase(options);
  expect(await database.query('select * from ItemTable;')).toEqual([{ key: 'a' }]);
  await expect(database.query('select * from other;')).rejects.toThrow('no table');
});
