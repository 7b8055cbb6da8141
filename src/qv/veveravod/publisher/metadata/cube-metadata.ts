/*
 * Describes a data source as measures over dimensions, whose hierarchies hold levels from the top
 * down. `readExternal` builds these parts from the stored record and `writeExternal` turns them
 * back. The look-ups in between walk the tree afresh on each call instead of keeping an index, so
 * they see changes made to it.
 */
import { omit } from 'es-toolkit';
import {
  Attribute,
  Dimension,
  type Hierarchy,
  type Level,
  Measure,
  readAll,
  type StoredAttribute,
} from 'qv/veveravod/publisher/metadata/cube-parts';
import { type Id, type OptionalId, type Stored, sameId } from 'qv/veveravod/publisher/metadata/data-source-metadata';
import { FormattedMetadata } from 'qv/veveravod/publisher/metadata/formatted-metadata';
import { Relationship } from 'qv/veveravod/publisher/metadata/relationship';
import { StructureType } from 'qv/veveravod/publisher/metadata/structure-type';

/**
 * Gives -1 when the hierarchy lacks the level; position 0 is the top.
 */
const positionIn = (hierarchy: Hierarchy, levelId: OptionalId) =>
  hierarchy.levels.findIndex((level) => sameId(level.id, levelId));

/** A data source of measures over dimensions. */
export class CubeMetadata extends FormattedMetadata {
  measures: Measure[] = [];
  dimensions: Dimension[] = [];
  attributes: StoredAttribute[] = [];
  /** "calc" for a cube that the server computes from a flat source. Never stored. */
  sourceType = 'OLAP_CUBE';

  override get structureType(): StructureType {
    return StructureType.CUBE;
  }

  getMeasures(type?: string | null, excludedIds: readonly OptionalId[] = []): Measure[] {
    return this.measures.filter(
      (measure) => (type == null || measure.type === type) && !excludedIds.includes(measure.id),
    );
  }

  getMeasureByID(id: OptionalId): Measure | undefined {
    return this.measures.find((measure) => sameId(measure.measureId, id));
  }

  /**
   * Builds new `Attribute` objects on each call, so changing one does not reach the level's stored
   * attributes.
   */
  getAttributes(): Attribute[] {
    return this.getLevels().flatMap((level) => readAll(Attribute, level.attributes));
  }

  getAttributesForLevel(levelId: OptionalId): StoredAttribute[] | undefined {
    return this.getLevelByID(levelId)?.attributes;
  }

  getAttributeByID(id: OptionalId): Attribute | undefined {
    return this.getAttributes().find((attribute) => attribute.id === id);
  }

  getLevelForAttribute(attributeId: Id): Level | undefined {
    // Levels keep their attributes in stored form, where the id may stand under either name.
    const matches = (stored: StoredAttribute) => stored.id === attributeId || stored.attributeId === attributeId;
    return this.getLevels().find((level) => level.attributes?.some(matches));
  }

  getLevels(): Level[] {
    return this.hierarchies.flatMap((hierarchy) => hierarchy.levels);
  }

  getLevelByID(levelId: OptionalId): Level | undefined {
    return this.getLevels().find((level) => sameId(level.dimensionId, levelId));
  }

  getHierarchyForLevel(levelId: OptionalId): Hierarchy | undefined {
    return this.hierarchies.find((hierarchy) => positionIn(hierarchy, levelId) >= 0);
  }

  getDimensionForLevel(levelId: OptionalId): Dimension | undefined {
    const hierarchy = this.getHierarchyForLevel(levelId);
    // Compares by identity, which works because `hierarchies` hands out the dimensions' own
    // objects.
    return hierarchy && this.dimensions.find((dimension) => dimension.hierarchies.includes(hierarchy));
  }

  /** What level `a` is to level `b`; nothing when the cube has neither. */
  getLevelRelationship(a: OptionalId, b: OptionalId): Relationship | 'EQUAL' | undefined {
    // Two nulls count as equal here, while a single absent id gives NONE on the next line.
    if (a === b || sameId(a, b)) return 'EQUAL';
    if (a == null || b == null) return Relationship.NONE;
    // Takes the first hierarchy that holds at least one of the two levels.
    const positions = this.hierarchies
      .map((hierarchy) => [positionIn(hierarchy, a), positionIn(hierarchy, b)])
      .find((pair) => Math.max(...pair) >= 0);
    if (!positions) return undefined;
    if (Math.min(...positions) < 0) return Relationship.NONE;
    // With `a` at 0 and `b` at 2, the 2 steps make `a` an ancestor; swapped, -2 makes it a
    // descendant.
    const steps = positions[1] - positions[0];
    if (steps > 0) return steps === 1 ? Relationship.PARENT : Relationship.ANCESTOR;
    return steps === -1 ? Relationship.CHILD : Relationship.DESCENDANT;
  }

  override readExternal(stored: Stored): void {
    // Copies the raw lists too, so the built parts must be assigned after it.
    this.readMembers(stored);
    this.measures = readAll(Measure, stored.measures);
    this.dimensions = readAll(Dimension, stored.dimensions);
  }

  /**
   * The written lists come last in the result, to replace the live parts that `writeMembers`
   * copied.
   */
  override writeExternal(): Stored {
    return {
      ...omit(this.writeMembers(), ['sourceType']),
      measures: this.measures.map((measure) => measure.writeExternal()),
      dimensions: this.dimensions.map((dimension) => dimension.writeExternal()),
    };
  }

  private get hierarchies(): Hierarchy[] {
    return this.dimensions.flatMap((dimension) => dimension.hierarchies);
  }
}
