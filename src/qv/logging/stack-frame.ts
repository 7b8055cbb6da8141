/** One call on an error's stack. */
export class StackFrame {
  className = '';
  methodName = '';
  /** A script's address or a source file's path. */
  fileName = '';
  lineNumber = 0;
  columnNumber = 0;

  constructor(members: Partial<Omit<StackFrame, 'toString'>> = {}) {
    Object.assign(this, members);
  }

  toString(): string {
    const owner = this.className ? `${this.className}.` : '';
    return `${owner}${this.methodName} (${this.fileName}:${this.lineNumber}:${this.columnNumber})`;
  }
}
