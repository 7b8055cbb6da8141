const ERROR_MISSING_PARAMETER = 'MissingParameterError';
const ERROR_INVALID_TYPE = 'InvalidParameterTypeError';

/** Answers the complaint about a value, or null when the value passes. */
type TypeTest = (value: unknown, name: string) => string | null;

function typeTest(word: string, passes = (value: unknown) => typeof value === word): TypeTest {
  return (value, name) =>
    passes(value) ? null : `${ERROR_INVALID_TYPE}:  Parameter "${name}" must be of type "${word}"`;
}

const tests = {
  isNotString: typeTest('string'),
  isNotNumber: typeTest('number'),
  isNotBoolean: typeTest('boolean'),
  isNotObject: typeTest('object'),
  isNotFunction: typeTest('function'),
  isNotArray: typeTest('array', Array.isArray),
  isNotElement: typeTest('DOM element', (value) => value instanceof Element),
  isNotDate: typeTest('date', (value) => value instanceof Date),
};

const TESTS_BY_TYPE = new Map([
  ['string', tests.isNotString],
  ['str', tests.isNotString],
  ['number', tests.isNotNumber],
  ['num', tests.isNotNumber],
  ['boolean', tests.isNotBoolean],
  ['bool', tests.isNotBoolean],
  ['object', tests.isNotObject],
  ['obj', tests.isNotObject],
  ['function', tests.isNotFunction],
  ['func', tests.isNotFunction],
  ['array', tests.isNotArray],
  ['element', tests.isNotElement],
  ['el', tests.isNotElement],
  ['date', tests.isNotDate],
]);

/** Run-time checks of arguments. They throw plain texts that begin with one of the two error names. */
export const ParameterValidator = {
  ERROR_MISSING_PARAMETER,
  ERROR_INVALID_TYPE,
  ...tests,

  /** Throws unless the value has one of the types. An unknown type name lets every value pass. */
  validate(value: unknown, type: string | readonly string[], name: string, required = true): void {
    if (value === undefined) {
      if (required) throw `${ERROR_MISSING_PARAMETER}:  Missing required parameter "${name}" (type: "${type}")`;
      return;
    }
    if (typeof type !== 'string' && !Array.isArray(type)) {
      throw `${ERROR_INVALID_TYPE}: parameter-validator function "validate" requires type to be either a string or an array.`;
    }
    const complaints = [type].flat().map((typeName) => TESTS_BY_TYPE.get(typeName)?.(value, name));
    if (complaints.length > 0 && complaints.every(Boolean)) throw complaints.at(-1);
  },
};
