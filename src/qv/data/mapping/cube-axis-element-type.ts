/** What an element of a cube axis's set is. */
export const CubeAxisElementType = {
  DIMENSION: 'DIMENSION',
  MEASURE: 'MEASURE',
  ATTRIBUTE: 'ATTRIBUTE',
  MEMBER: 'MEMBER',
} as const;

export type CubeAxisElementType = (typeof CubeAxisElementType)[keyof typeof CubeAxisElementType];
