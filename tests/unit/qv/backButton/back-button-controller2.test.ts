/*
 * Registers screens with the shared back button controller and presses Back, reading from a log
 * which handler ran. Handlers write their name, and closing the app writes "exit". The controller
 * outlives each test, so screens are built on a stage of their own.
 */
import { native } from 'platform/native';
import { $ } from 'platform/page';
import { BackButtonController2 } from 'qv/backButton/back-button-controller2';
import { useStage } from 'support/screens';
import { beforeEach, expect, test, vi } from 'vitest';

const back = BackButtonController2.sharedInstence();
let log: string[];

/** A screen inside another, which Back leaves by writing its name into the log. */
function screenIn($place: JQuery, name: string): JQuery {
  const $screen = $('<div>').appendTo($place);
  back.push(() => void log.push(name), $screen[0]);
  return $screen;
}

function press(): string[] {
  log = [];
  back.pop();
  return log;
}

beforeEach(() => {
  native.bridge = { exec: vi.fn(), exitApp: () => void log.push('exit') };
});

test('a press leaves the innermost screen on top, whichever was opened last, and closes the app when there is none', () => {
  const $stage = useStage();
  const $tab = $('<div>').appendTo($stage);
  const $list = screenIn($tab, 'list');
  const $sheet = screenIn($stage, 'sheet');
  expect(press()).toEqual(['sheet']);
  // The sheet shows the tab, as it was left.
  $tab.appendTo($sheet);
  expect(press()).toEqual(['list']);
  back.remove($list[0]);
  expect(press()).toEqual(['sheet']);
  // Taking the element off the page is enough; its handler needs no back.remove.
  $sheet.remove();
  expect(press()).toEqual(['exit']);
});

test('a screen that is out of sight or covered is passed over, and acts again when it is back', () => {
  const $stage = useStage();
  screenIn($stage, 'document');
  const $tab = $('<div>').appendTo($stage);
  screenIn($tab, 'folder');
  // Hidden, detached and inert must all count as out of reach, without the folder losing its
  // registration.
  for (const [hide, show] of [
    [() => $tab.hide(), () => $tab.show()],
    [() => $tab.detach(), () => $tab.appendTo($stage)],
    [() => $tab.prop('inert', true), () => $tab.prop('inert', false)],
  ]) {
    hide();
    expect(press()).toEqual(['document']);
    show();
    expect(press()).toEqual(['folder']);
  }
});

test('a document is left whatever it has stacked', () => {
  const $document = useStage();
  back.pushDocument(() => void log.push('document'), $document[0]);
  screenIn($document, 'list');
  log = [];
  // The list is opened later and lies deeper, yet its handler must not run.
  back.popToDocument();
  expect(log).toEqual(['document']);
});
