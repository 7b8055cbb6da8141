import { StackFrame } from 'qv/logging/stack-frame';

/** "at name [as alias] (location)" and "at location", or "name@location" outside Chromium. */
const CALL_FORMS = [
  /^at (?<name>.+?)(?: \[as (?<alias>[^\]]+)\])? \((?<location>.*)\)$/,
  /^at (?:async )?(?<location>\S+)$/,
  /^(?<name>[^@:]*)@(?<location>.+:\d+:\d+)$/,
];

function parseName(name = '', alias?: string): Pick<StackFrame, 'className' | 'methodName'> {
  const parts = name.replace(/^async /, '').split('.');
  const className = parts.length > 1 ? (parts.shift() ?? '') : '';
  return { className, methodName: alias ? `${parts.at(-1)} ${alias}` : parts.join('.') };
}

function parseLocation(location: string): Pick<StackFrame, 'fileName' | 'lineNumber' | 'columnNumber'> {
  const [, fileName = location, line = '', column = ''] = /^(.*):([^:]*):([^:]*)$/.exec(location) ?? [];
  return { fileName, lineNumber: Number.parseInt(line, 10), columnNumber: Number.parseInt(column, 10) };
}

function parseLine(line: string): StackFrame | undefined {
  const call = CALL_FORMS.map((form) => form.exec(line)?.groups).find(Boolean);
  return call && new StackFrame({ ...parseName(call.name, call.alias), ...parseLocation(call.location) });
}

/** Reads the `stack` of an error. */
export const StackParser = {
  /** Lines that are no calls are skipped. Anything but a text has no frames. */
  parse(stackText: unknown): StackFrame[] {
    if (typeof stackText !== 'string') return [];
    return stackText.split('\n').flatMap((text, index) => {
      const line = text.trim();
      // Chromium begins with the error's message; other browsers begin with the first call.
      if (index === 0) return line.startsWith('at ') ? [] : (parseLine(line) ?? []);
      const frame = parseLine(line);
      if (!frame && line) console.warn('Unknown stack format.', line);
      return frame ?? [];
    });
  },
};
