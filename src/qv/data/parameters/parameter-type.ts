import type { ParameterTypeName } from 'platform/engine-protocol/document';

/** How a parameter's values are chosen. */
export const ParameterType = {
  SINGLE_DISCRETE_VALUE: 'SINGLE_DISCRETE_VALUE',
  /** Of dates when the parameter's data type is "DATE", else of numbers. */
  SINGLE_RANGE_VALUE: 'SINGLE_RANGE_VALUE',
  MULTIPLE_DISCRETE_VALUE: 'MULTIPLE_DISCRETE_VALUE',
} as const satisfies Record<string, ParameterTypeName>;
