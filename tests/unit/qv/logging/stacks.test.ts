import { StackFrame } from 'qv/logging/stack-frame';
import { StackParser } from 'qv/logging/stack-parser';
import { StackReconstructor } from 'qv/logging/stack-reconstructor';
import { expect, test, vi } from 'vitest';

/** Its map leads from line 1 to "middle.js", which has a map of its own, and from line 2 to "plain.ts". */
const SCRIPT = `${location.origin}/tests/support/source-maps/built.js`;

const frameAt = (fileName: string, lineNumber: number) => new StackFrame({ methodName: 'x', fileName, lineNumber });

test.each([
  ['at Object.render (file:///app/js/main:10:20)', 'Object', 'render', 'file:///app/js/main'],
  ['at Foo.bar.baz (x:10:20)', 'Foo', 'bar.baz', 'x'],
  ['at a.b [as c] (x:10:20)', 'a', 'b c', 'x'],
  ['at new View (x:10:20)', '', 'new View', 'x'],
  ['at async Library.load (x:10:20)', 'Library', 'load', 'x'],
  ['at http://host:80/a.js:10:20', '', '', 'http://host:80/a.js'],
  ['render@http://host/@a.js:10:20', '', 'render', 'http://host/@a.js'],
])('"%s" is a frame, also after a line that is none', (line, className, methodName, fileName) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  expect(StackParser.parse(`Error: one\nand another line\n    ${line}`)).toEqual([
    { className, methodName, fileName, lineNumber: 10, columnNumber: 20 },
  ]);
});

test('no stack has no frames', async () => {
  expect(await StackReconstructor.reconstructStackInWorker(StackParser.parse(undefined))).toEqual([]);
});

test('the worker maps each frame as far as maps go', async () => {
  const frames = [frameAt(SCRIPT, 1), frameAt(SCRIPT, 2), frameAt(SCRIPT, 9), frameAt('/no-map.js', 1)];
  expect((await StackReconstructor.reconstructStackInWorker(frames)).map(String)).toEqual([
    'Chart.draw (chart.ts:8:2)',
    'x (plain.ts:4:0)',
    `x (${SCRIPT}:9:0)`,
    'x (/no-map.js:1:0)',
  ]);
});

test('in the page, a frame without a map fails and leaves its place empty', async () => {
  expect(String(await StackReconstructor.reconstructFrame(frameAt(SCRIPT, 1)))).toBe('Chart.draw (chart.ts:8:2)');
  expect(await StackReconstructor.reconstructStack([frameAt('/no-map.js', 1)])).toEqual([undefined]);
});
