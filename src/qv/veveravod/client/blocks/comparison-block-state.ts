import type { ComparisonMethodName } from 'platform/engine-protocol/configuration';

/** The figure that a comparison block shows. */
export class ComparisonBlockState {
  constructor(public mode?: ComparisonMethodName | null) {}
}
