import type { Id, Stored } from 'qv/veveravod/publisher/metadata/data-source-metadata';

export type StoredAttribute = Stored<{ attributeId?: Id; fieldId?: Id; name?: string; id?: Id }>;

/** Builds a part of a cube from its stored form. */
export function read<Part extends { readExternal(stored: Stored): void }>(Kind: new () => Part, stored: Stored): Part {
  const part = new Kind();
  part.readExternal(stored);
  return part;
}

/** Builds the parts of a stored list, which may be absent. */
export function readAll<Part extends { readExternal(stored: Stored): void }>(
  Kind: new () => Part,
  list: unknown,
): Part[] {
  return Array.isArray(list) ? list.map((stored) => read(Kind, stored)) : [];
}

/** A property of a level's members. */
export class Attribute {
  declare id?: Id;
  declare fieldId?: Id;
  declare name?: string;

  readExternal(stored: Stored): void {
    Object.assign(this, stored, { id: stored.attributeId });
  }

  writeExternal(): Stored {
    return { fieldId: this.fieldId, name: this.name, attributeId: this.id };
  }
}

/** A level of a hierarchy. Servers call its id `dimensionId`. */
export class Level {
  declare id?: Id;
  declare dimensionId?: Id;
  declare attributes?: StoredAttribute[];

  readExternal(stored: Stored): void {
    Object.assign(this, stored, { id: stored.dimensionId });
  }

  writeExternal(): Stored {
    const { id, ...members }: Partial<Level> = this;
    return { ...members, dimensionId: id };
  }
}

/** Levels, from the top down. */
export class Hierarchy {
  levels: Level[] = [];

  readExternal(stored: Stored): void {
    Object.assign(this, stored, { levels: readAll(Level, stored.levels) });
  }

  writeExternal(): Stored {
    return { ...(this as Partial<Hierarchy>), levels: this.levels.map((level) => level.writeExternal()) };
  }
}

/** The hierarchies over one subject, such as time or place. */
export class Dimension {
  declare name?: string;
  hierarchies: Hierarchy[] = [];

  readExternal({ name, hierarchies }: Stored): void {
    Object.assign(this, { name, hierarchies: readAll(Hierarchy, hierarchies) });
  }

  writeExternal(): Stored {
    return { name: this.name, hierarchies: this.hierarchies.map((hierarchy) => hierarchy.writeExternal()) };
  }
}

/** A number that a cube aggregates. */
export class Measure {
  declare id?: Id;
  declare measureId?: Id;
  declare name?: string;
  declare type?: string;
  declare dataType?: string;

  readExternal(stored: Stored): void {
    Object.assign(this, stored, { id: stored.measureId });
  }

  writeExternal(): Stored {
    const { id, ...members }: Partial<Measure> = this;
    return { ...members, measureId: id };
  }
}
