import { native } from 'platform/native';
import { BackButtonController2 } from 'qv/backButton/back-button-controller2';
import { beforeEach, expect, test, vi } from 'vitest';

const back = BackButtonController2.sharedInstence();
let log: string[];
const handler = (name: string) => () => void log.push(name);

beforeEach(() => {
  log = [];
  native.bridge = { exec: vi.fn(), exitApp: handler('exit') };
});

test('presses run the handlers newest first, and then close the app', () => {
  for (const name of ['a', 'b', 'c']) back.push(handler(name));
  back.pop();
  expect(back.popOn).toBe(true);
  back.pop(false);
  back.pop();
  back.pop();
  expect(log).toEqual(['c', 'a', 'exit']);
  expect(back.popOn).toBe(false);
});

test.each([
  { alsoAbove: false, left: ['c', 'a'] },
  { alsoAbove: true, left: ['a', 'exit'] },
])('removing the middle handler with alsoAbove $alsoAbove leaves $left', ({ alsoAbove, left }) => {
  const ids = ['a', 'b', 'c'].map((name) => back.push(handler(name)));
  back.removeByID('unknown', true);
  back.removeByID(ids[1], alsoAbove);
  back.pop();
  back.pop();
  expect(log).toEqual(left);
});

test('unwinding to a document keeps its mark until its handler has run', () => {
  back.push(handler('library'));
  back.pushDocument(handler('document'));
  back.push(handler('popover'));
  back.popToDocument(false);
  back.push(handler('alert'));
  back.popToDocument();
  back.pop();
  expect(log).toEqual(['document', 'library']);
});
