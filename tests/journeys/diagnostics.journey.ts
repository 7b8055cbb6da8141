/*
 * Two journeys on the phone profile follow a script error out of the page: first to the console
 * message that carries its source frames, then into the log that Settings shows and hands out as a
 * download. Each announces the error it will cause in expectedErrors before the app starts. The
 * second reloads the app between the failure and the look at the log, so what it finds there has
 * outlived the page.
 */
import { readFile } from 'node:fs/promises';
import { DEVICES, expect, test } from 'support/journey';

test.use(DEVICES.phone);

test('an uncaught error reaches the native side with the names of its source files', async ({
  app,
  page,
  expectedErrors,
}) => {
  expectedErrors.push(/viewController is invalid/);
  await app.start();
  // Listening has to begin before the error is caused, because an event that fires earlier would
  // be missed.
  const reported = page.waitForEvent('console', (message) => message.text().startsWith('Script error:'));
  await page.evaluate(() => {
    const { NavigationController } = Reflect.get(window, 'qv').ui;
    // The timer makes the error uncaught in the page; thrown directly in the callback, it would
    // reject evaluate instead.
    setTimeout(() => new NavigationController().pushViewController());
  });
  const [, message, frames] = await Promise.all((await reported).args().map((argument) => argument.jsonValue()));
  expect(message).toContain('viewController is invalid');
  expect(frames[0].fileName).toMatch(/src\/qv\/ui\/navigation-controller\.ts$/);
});

test('a throwing tap handler spares its neighbour, and stays in the persistent log until that is turned off', async ({
  app,
  page,
  expectedErrors,
}) => {
  const failure = 'a deliberate failure';
  const row = (text: string) => app.manager.getByText(text, { exact: true });
  const expectLog = async ({ hasFailure }: { hasFailure: boolean }) => {
    await row('View Log').tap();
    await expect(app.alert).toBeVisible();
    expect((await app.alert.innerText()).includes(failure)).toBe(hasFailure);
    await app.answerAlert('OK');
  };
  expectedErrors.push(new RegExp(failure));
  await app.start();
  await app.openSettings();
  for (let taps = 0; taps < 5; taps++) await row('Version').tap();
  await row('Persistent Logging').tap();

  await page.evaluate((message) => {
    const { $el } = new (Reflect.get(window, 'qv').ui.View)();
    $el.text('Tap me').css({ position: 'fixed', inset: 0, zIndex: 10_000 }).appendTo(document.body);
    $el.on('tap', () => {
      throw new Error(message);
    });
    // Bound after the throwing handler on the same element, so the text changes only if the throw
    // leaves later handlers running.
    $el.on('tap', () => $el.text('Tapped'));
  }, failure);
  await page.getByText('Tap me').tap();
  await expect(page.getByText('Tapped')).toBeVisible();

  await app.reload();
  await app.openSettings();
  await expectLog({ hasFailure: true });
  const attachment = page.waitForEvent('download');
  await row('Email Log').tap();
  expect(await readFile(await (await attachment).path(), 'utf8')).toContain(failure);
  await row('Persistent Logging').tap();
  await expectLog({ hasFailure: false });
});
