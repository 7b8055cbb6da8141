/*
 * Describes a flat data source: its fields, and groups that refer to them by id. Group membership
 * is worked out from `fieldGroups` through `groupsOf` whenever it is asked for, so it follows
 * later changes, whereas `readExternal` sets the `key` marks once. A hidden group is an ordinary
 * group with a reserved name, which `groupsOf` passes over unless told otherwise. `CubeMetadata`
 * extends this class and reuses its protected helpers for reading and writing members.
 */
import { omit, uniq } from 'es-toolkit';
import { UidUtil } from 'qv/utils/uid-util';
import {
  DataSourceMetadata,
  type Id,
  type OptionalId,
  type Stored,
  sameId,
} from 'qv/veveravod/publisher/metadata/data-source-metadata';
import { StructureType } from 'qv/veveravod/publisher/metadata/structure-type';

export interface SourceField {
  id: Id;
  name?: string;
  dataType?: string;
  /** 1 or less when no value occurs twice. */
  uniqueness?: number;
  global?: boolean;
  /** Marked on reading, never stored. */
  key?: boolean;
}

export interface FieldGroup {
  id: Id;
  name?: string;
  type?: string;
  fields: Id[];
}

const isCustom = (group: FieldGroup) => group.type === 'custom';

/** A data source that is a flat list of fields, gathered into groups. */
export class FormattedMetadata extends DataSourceMetadata {
  static readonly hiddenFieldGroupName = '__hidden__';

  fields: SourceField[] = [];
  declare fieldGroups?: FieldGroup[];

  get structureType(): StructureType {
    return StructureType.FORMATTED;
  }

  /** The fields that belong to no visible group. */
  get keyFields(): SourceField[] {
    // A field that is in the hidden group alone counts as a key field too.
    return this.fields.filter((field) => this.groupsOf(field.id).length === 0);
  }

  get nonKeyFields(): SourceField[] {
    return this.fields.filter((field) => this.groupsOf(field.id).length > 0);
  }

  getFieldGroupByID(groupId: OptionalId): FieldGroup | undefined {
    return this.fieldGroups?.find((group) => groupId != null && group.id === groupId);
  }

  getFieldByID(fieldId: OptionalId): SourceField | undefined {
    return this.fields.find((field) => sameId(field.id, fieldId));
  }

  getFieldsInFieldGroupID(groupId: OptionalId): SourceField[] {
    // Keeps the group's order and drops ids that name no field. An unknown group gives an empty
    // list.
    return this.getFieldGroupByID(groupId)?.fields.flatMap((id) => this.getFieldByID(id) ?? []) ?? [];
  }

  getFieldGroupsForFieldID(fieldId: Id, includeHidden = false): Id[] {
    return this.groupsOf(fieldId, includeHidden).map((group) => group.id);
  }

  /** The custom groups first; then the other fields in their order, neighbours of one group together. */
  getFieldsByFieldGroup(uniqueOnly = false): { name?: string; fields: SourceField[] }[] {
    // With `uniqueOnly`, a field of unknown uniqueness does not qualify.
    const qualifies = ({ uniqueness }: SourceField) => !uniqueOnly || (uniqueness != null && uniqueness <= 1);
    const entries = (this.fieldGroups ?? [])
      .filter(isCustom)
      .map(({ id, name }) => ({ name, fields: this.getFieldsInFieldGroupID(id).filter(qualifies) }))
      .filter(({ fields }) => fields.length > 0);

    // The group whose run of neighbours is still open. If a, b and d are in G and c is in no
    // group, the entries are G with a and b, a nameless one with c, and G again with d.
    let running: FieldGroup | undefined;
    for (const field of this.fields.filter(qualifies)) {
      const groups = this.groupsOf(field.id);
      if (groups.length === 0) {
        entries.push({ name: '', fields: [field] });
        running = undefined;
      }
      for (const group of groups) {
        // Custom groups have their entries already; this also ends the walk through the field's
        // remaining groups.
        if (isCustom(group)) break;
        if (group !== running) entries.push({ name: group.name, fields: [] });
        running = group;
        entries.at(-1)?.fields.push(field);
      }
    }
    return entries;
  }

  /** The data type that the group's fields share, false when they differ, and nothing when none has one. */
  isFieldGroupHomogeneous(groupId: OptionalId): string | false | undefined {
    const types = this.getFieldsInFieldGroupID(groupId).map((field) => field.dataType);
    const first = types.findIndex(Boolean);
    if (first < 0) return undefined;
    // Leading fields without a type were skipped, but a later one counts as a difference.
    return types.slice(first).every((type) => type === types[first]) && types[first];
  }

  isFieldGroupGlobal(groupId: OptionalId): boolean {
    // True for an empty or unknown group as well.
    return this.getFieldsInFieldGroupID(groupId).every((field) => field.global);
  }

  isFieldGroupHidden(groupId: OptionalId): boolean {
    return this.getFieldGroupByID(groupId)?.name === FormattedMetadata.hiddenFieldGroupName;
  }

  getFieldGroupDataTypes(groupId: OptionalId): (string | undefined)[] {
    return uniq(this.getFieldsInFieldGroupID(groupId).map((field) => field.dataType));
  }

  addFieldGroup(fieldIds: readonly Id[], name: string): FieldGroup {
    const group = { id: UidUtil.generateUID(), fields: [...fieldIds], name };
    // Makes a new array, so the one that was read in stays as it was.
    this.fieldGroups = [...(this.fieldGroups ?? []), group];
    return group;
  }

  /** Ids that name no field are left out. */
  addHiddenFieldGroup(fieldIds: readonly Id[]): FieldGroup {
    const known = fieldIds.filter((id) => this.getFieldByID(id));
    return this.addFieldGroup(known, FormattedMetadata.hiddenFieldGroupName);
  }

  readExternal(stored: Stored): void {
    // Must come first, as `keyFields` works on the members that it copies.
    this.readMembers(stored);
    for (const field of this.keyFields) field.key = true;
  }

  writeExternal(): Stored {
    const fields = this.fields.map((field) => omit(field, ['key']));
    return { ...this.writeMembers(), structureType: this.structureType, fields };
  }

  protected readMembers(stored: Stored): void {
    // These names are getters without setters, so assigning them would throw.
    Object.assign(this, omit(stored, ['structureType', 'keyFields', 'nonKeyFields']));
  }

  protected writeMembers(): Stored {
    // Getters live on the prototype and so are not among the entries. `Document.writeExternal`
    // puts the original type back as `type`.
    return omit(Object.fromEntries(Object.entries(this)), ['_originalType']);
  }

  private groupsOf(fieldId: Id, includeHidden = false): FieldGroup[] {
    const counts = (group: FieldGroup) => includeHidden || group.name !== FormattedMetadata.hiddenFieldGroupName;
    return this.fieldGroups?.filter((group) => counts(group) && group.fields.some((id) => sameId(id, fieldId))) ?? [];
  }
}
