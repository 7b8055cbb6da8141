/*
 * Drives the passcode screens with real key presses and checks what ends up on the page, in the
 * settings and in their file. Policies come from a user's accounts: lockFor() builds a view for
 * them, register() has a passcode chosen and entered twice, and challenge() asks for the stored
 * one. The settings object is shared with the view's checks, so the passcode is reset before each
 * test. Writes go to user-settings.json, which holds a digest and a length.
 */
import { setProperties } from 'platform/set-properties';
import 'css/base.css';
import { native } from 'platform/native';
import type { Passcode } from 'qv/accounts/passcode';
import { User } from 'qv/accounts/user';
import { digest, UserSettings } from 'qv/accounts/user-settings';
import { BackButtonController2 } from 'qv/backButton/back-button-controller2';
import { ArrayList } from 'qv/collections/array-list';
import { FormFactor } from 'qv/data/device/form-factor';
import { ViewController } from 'qv/ui/view-controller';
import { FileUtil } from 'qv/utils/file-util';
import { PasscodeView } from 'qv/veveravod/client/passcode-view';
import { useDeviceHost } from 'support/device';
import { withFailingDisk } from 'support/failing-disk';
import { loadStrings } from 'support/strings';
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

useDeviceHost();
beforeAll(() => loadStrings());

const settings = new UserSettings();
beforeEach(() => settings.setPassword(''));

const prompt = () => document.querySelector('.passcodePrompt');
const button = (name: string) => page.getByRole('button', { name });
const shows = (text: string) => expect.element(page.getByText(text)).toBeVisible();
const gone = () => expect.poll(() => document.querySelector('.pin-registration')).toBeNull();

/**
 * Gives one user an account for each policy, so that a test can show which of several policies
 * counts.
 */
function lockFor(...policies: Passcode[]): PasscodeView {
  const accounts = policies.map((passcode) => ({ passcode }));
  return setProperties(new PasscodeView(), { users: new ArrayList([User.fromObject({ accounts })]) });
}

test.each([FormFactor.PHONE, FormFactor.TABLET] as const)(
  'on a %s a policy forces a passcode to be set and confirmed',
  async (form) => {
    vi.spyOn(FormFactor, 'getCurrent').mockReturnValue(form);
    // The disabled policy asks for 8 digits but must not count, so the screen has to speak of 4.
    const lock = lockFor({ status: 'enabled', length: 4 }, { status: 'disabled', length: 8 });
    const parent = new ViewController();
    const beneath = document.createElement('button');
    parent.$el.height('100%').append(beneath).appendTo(document.body);
    onTestFinished(() => parent.destroy());
    lock.parentView = parent;
    lock.register();
    lock.register();
    await shows('Enter a passcode with 4 or more digits');
    // On a phone the screen is presented by the parent view controller, and on a tablet it appears
    // without that.
    expect(parent.presentedViewController !== undefined).toBe(form === FormFactor.PHONE);
    // The page beneath must not take the focus, or keys could reach it past the screen.
    beneath.focus();
    expect(document.activeElement).not.toBe(beneath);
    // The back button must not get rid of a passcode that a policy demands. The steps below fail
    // if the screen has gone.
    BackButtonController2.sharedInstence().pop();

    // Three digits are one too few, so Enter must not go on and Escape must not close the screen.
    // The fourth digit then makes "Next" usable.
    await userEvent.keyboard('999{Enter}{Escape}');
    await expect.element(button('Next')).toHaveClass('state-disabled');
    await userEvent.keyboard('9');
    await button('Next').click();
    await button('Reset').click();
    await expect.element(page.getByText('Re-enter your passcode.')).not.toBeInTheDocument();
    // Asking for a passcode while one is still being set must leave the registration as it is.
    lock.challenge();
    await userEvent.keyboard('12345{Enter}');
    await shows('Re-enter your passcode.');
    // The last digit differs from the first entry, so nothing may be stored yet. Backspace and 5
    // then correct it to 12345 without starting over.
    await userEvent.keyboard('12344{Enter}');
    expect(lock.hasPasscode).toBe(false);
    expect(document.querySelector('.state-error')).not.toBeNull();
    await userEvent.keyboard('{Backspace}5{Enter}');

    await gone();
    await settings.readFromDisk();
    expect(JSON.parse(await FileUtil.read('user-settings.json'))).toEqual({
      password: digest('12345'),
      passwordLength: 5,
    });
  },
);

test('the prompt shakes and vibrates for a wrong passcode, and leaves for the right one', async () => {
  // Seven digits are more than both policies ask for, so the prompt does not call for a longer
  // passcode.
  await settings.setPassword('1234567');
  native.vibrate = vi.fn();
  const lock = lockFor({ status: 'offline', length: 4 }, { status: 'enabled', length: 6 });
  lock.challenge();
  lock.challenge();
  expect(document.querySelectorAll('.passcodePrompt')).toHaveLength(1);

  await userEvent.keyboard('1234{Enter}');
  expect(native.vibrate).toHaveBeenCalledExactlyOnceWith(500);
  expect(prompt()?.querySelector('.state-error #pinInput')?.textContent).toBe('');
  // Even with all seven digits in, the prompt stays until Enter is pressed. The digits show as
  // dots.
  await userEvent.keyboard('1234567');
  expect(prompt()?.querySelector('#pinInput')?.textContent).toBe('•••••••');
  await userEvent.keyboard('{Enter}');
  expect(prompt()).toBeNull();
});

test('an "offline" policy prompts only without a connection', async () => {
  await settings.setPassword('1234');
  const lock = lockFor({ status: 'offline', length: 4 });
  lock.challenge();
  expect(prompt()).toBeNull();
  native.connection = { type: 'none' };
  lock.challenge();
  expect(prompt()).not.toBeNull();
  // The policy wants a passcode even if it asks only offline, so the passcode is not needless and
  // the prompt has to stay.
  lock.clearNeedlessPassword();
  expect(prompt()).not.toBeNull();
  // Entering the passcode closes the prompt, which would otherwise remain on the page for the next
  // test.
  await userEvent.keyboard('1234{Enter}');
});

test('when the last account that wants a passcode goes, so do the passcode and the screen that asks for it', async () => {
  await settings.setPassword('1234');
  // The first round clears the passcode, so the second starts without one, as a registration does.
  for (const screen of ['challenge', 'register'] as const) {
    const lock = lockFor({ status: 'enabled', length: 4 });
    lock[screen]();
    expect(document.querySelectorAll('.pin-registration')).toHaveLength(1);
    lock.users = new ArrayList<User>();
    lock.clearNeedlessPassword();
    await gone();
    expect([prompt(), lock.hasPasscode, settings.passwordLength]).toEqual([null, false, 0]);
  }
});

test('a passcode that has become too short is asked for and replaced', async () => {
  await settings.setPassword('1234');
  const lock = lockFor({ status: 'enabled', length: 6 });
  lock.challenge();
  await shows('Enter your current passcode.');
  // The stored passcode has four digits, so three get no verdict. The fourth is checked at once,
  // without Enter: 1235 is wrong, and after the correction 1234 leads on to the new passcode.
  await userEvent.keyboard('123');
  expect(prompt()?.querySelector('.state-error')).toBeNull();
  await userEvent.keyboard('5');
  expect(prompt()?.querySelector('.state-error')).not.toBeNull();
  await userEvent.keyboard('{Backspace}4');
  await shows('Enter a passcode with 6 or more digits');
  await userEvent.keyboard('654321{Enter}');
  await shows('Re-enter your passcode.');
  await userEvent.keyboard('654321{Enter}');
  await gone();
  expect([lock.validate('654321'), lock.needsUpgrade]).toEqual([true, false]);
});

test('settings that are read and written at once do not undo each other', async () => {
  await settings.setPassword('1111');
  // The read is deliberately not awaited. It starts while the file holds 1111 and ends after the
  // settings have changed in memory, where it must not bring the old values back.
  const reading = settings.readFromDisk();
  settings.orlaniEsServerUrl = 'https://h';
  const writing = settings.setPassword('2222');
  await reading;
  expect(settings.password).toBe(digest('2222'));
  await writing;
  // The digest is written out and not computed, so that a change to digest() fails here. Passcodes
  // stored earlier would no longer match after such a change.
  expect(JSON.parse(await FileUtil.read('user-settings.json'))).toEqual({
    password: 'edee29f882543b956620b26d0ee0e7e950399b1c4222f5de05e06425b4c995e9',
    passwordLength: 4,
    orlaniEsServerUrl: 'https://h',
  });
});

test('a passcode that a full device refuses is stored once there is room', async () => {
  const stored = async () => JSON.parse(await FileUtil.read('user-settings.json')).password;
  await settings.setPassword('1111');
  // The write is refused, so the file keeps the digest of 1111 while memory has that of 2222.
  await withFailingDisk('full', 0, () => settings.setPassword('2222'));
  expect(await stored()).toBe(digest('1111'));
  // Reading must not fall back to the older file. It keeps the newer passcode and writes it, now
  // that there is room.
  await settings.readFromDisk();
  expect([settings.password, await stored()]).toEqual([digest('2222'), digest('2222')]);
});
