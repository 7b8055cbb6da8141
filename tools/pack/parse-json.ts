import { messageOf } from 'engine/validate';

/** The parser gives a mistake's position, except for these. */
const UNEXPECTED_TOKEN = /^Unexpected token/;

/** Parses JSON that people write. A mistake is reported with its line. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch (cause) {
    const message = messageOf(cause);
    const position = UNEXPECTED_TOKEN.test(message)
      ? findToken(text)
      : Number(/at position (\d+)/.exec(message)?.[1] ?? text.length);
    const [fault] = message.split(/ in JSON at position|, (?:\.{3})?"/);
    throw new Error(describeFault(text, position, fault), { cause });
  }
}

/** The parser only says what it expected at a position, which may be further down than the mistake. */
function describeFault(text: string, position: number, fault: string): string {
  const before = text.slice(0, position);
  const lineAt = (end: number) => text.slice(0, end).split('\n').length;
  if (/[\]}]/.test(text.charAt(position)) && /,\s*$/.test(before)) {
    return `line ${lineAt(before.trimEnd().length)}: leave out the comma before "${text[position]}"`;
  }
  const line = lineAt(position);
  const quotes = text.split('\n')[line - 1].replace(/\\./g, '').split('"').length - 1;
  return `line ${line}: ${quotes % 2 === 0 ? fault : 'a text lacks one of its two quotes'}`;
}

/** The position of an unexpected token: a text that ends before it has another fault. */
function findToken(text: string): number {
  let [before, after] = [0, text.length];
  while (after - before > 1) {
    const middle = Math.floor((before + after) / 2);
    if (UNEXPECTED_TOKEN.test(faultOf(text.slice(0, middle)))) after = middle;
    else before = middle;
  }
  return before;
}

function faultOf(text: string): string {
  try {
    JSON.parse(text);
    return '';
  } catch (error) {
    return messageOf(error);
  }
}
