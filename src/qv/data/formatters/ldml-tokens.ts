/** A run of one pattern letter, or a piece of literal text. */
export interface LdmlToken {
  text: string;
  isField: boolean;
}

const PATTERN_LETTER = /^[GyYuUQqMLlwWdDFgEecahHKkjmsSAzZOvVXx]/;

/** The longest repetition of one character; a blank also takes the white space after it. */
export const RUN = / \s*|(.)\1*/gs;

/** Splits an LDML date pattern. Inside quotes, a backslash escapes the character after it. */
export function tokenizeLdml(pattern: string): LdmlToken[] {
  const tokens: LdmlToken[] = [];
  let literal = '';
  let isQuoted = false;
  let isEscaped = false;

  const endLiteral = () => {
    if (literal) tokens.push({ text: literal, isField: false });
    literal = '';
  };

  for (const [run] of pattern.matchAll(RUN)) {
    const isOddBackslash = run[0] === '\\' && run.length % 2 === 1;
    if (run[0] === '\\') {
      literal += isOddBackslash ? run.slice(0, Math.floor(run.length / 2)) : `"${run}"`;
    } else if (run[0] === "'" && isQuoted && isEscaped) {
      if (run.length > 2) throw new Error('Invalid format pattern: single quotes must be escaped.');
      literal += "'";
      isQuoted = run.length === 1;
    } else if (run[0] === "'") {
      isQuoted = !isQuoted;
    } else if (!isQuoted && PATTERN_LETTER.test(run)) {
      endLiteral();
      tokens.push({ text: run, isField: true });
    } else {
      literal += isEscaped ? `"\\${run[0]}"${run.slice(1)}` : run;
    }
    isEscaped = isOddBackslash;
  }
  endLiteral();
  return tokens;
}
