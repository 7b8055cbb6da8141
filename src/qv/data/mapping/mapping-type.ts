/** The part of a data source that a mapping names. */
export const MappingType = {
  FIELD: 'FIELD',
  FIELDS: 'FIELDS',
  FIELD_GROUP: 'FIELD_GROUP',
  DIMENSION: 'DIMENSION',
  MEASURE: 'MEASURE',
  ATTRIBUTE: 'ATTRIBUTE',
  MEMBER: 'MEMBER',
  CUBE_AXIS: 'CUBE_AXIS',
} as const;

export type MappingType = (typeof MappingType)[keyof typeof MappingType];
