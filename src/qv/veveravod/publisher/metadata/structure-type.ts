/** A data source is a flat list of fields, or a cube. */
export const StructureType = {
  FORMATTED: 'formatted',
  CUBE: 'cube',
} as const;

export type StructureType = (typeof StructureType)[keyof typeof StructureType];
