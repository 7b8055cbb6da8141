import type { MappingContextRecord } from 'platform/engine-protocol/configuration';
import { Zaderudar } from 'qv/api/veveravod';
import { FilterType } from 'qv/data/filters/filter-type';
import { CubeAxisElementType } from 'qv/data/mapping/cube-axis-element-type';
import type { DimensionMapping, Member, MemberFilter } from 'qv/data/mapping/dimension-mapping';
import { MappingType } from 'qv/data/mapping/mapping-type';
import { StringUtil } from 'qv/utils/string-util';
import { Document } from 'qv/veveravod/publisher/document';
import { CubeMetadata } from 'qv/veveravod/publisher/metadata/cube-metadata';
import type { Id } from 'qv/veveravod/publisher/metadata/data-source-metadata';

type OptionalMapping = DimensionMapping | null | undefined;
type DimensionSlot = { dimensionId?: Id; filters?: MemberFilter[] };
type SetEntry = string | undefined | { name?: string; value?: number | string; dataType?: string };

const PREVIEW_MAXIMUM = 1000;

/** A number for a chart that has no data yet. */
export const previewValue = () => Math.round(PREVIEW_MAXIMUM * Math.random());

/** The data source of the document being designed, if it is a cube. */
export function activeCube(): CubeMetadata | undefined {
  const source = Document.getInstance().activeDataSource;
  return source instanceof CubeMetadata ? source : undefined;
}

/** What a mapping's filter chooses: the members it names, or at most `limit` of all. */
export function choiceOf(mapping: OptionalMapping): { named?: Member[]; limit: number } {
  const { type, values = [], count } = mapping?.filters?.[0] ?? {};
  const kind = type?.toUpperCase();
  const isRanked = kind === FilterType.BEST || kind === FilterType.WORST;
  return { named: kind === FilterType.EQUALS ? values : undefined, limit: (isRanked && count) || Infinity };
}

/** The arguments by which the server is asked about a level of the document being designed. */
function levelQuery(levelId: Id) {
  const { id, activeDataSource, configuration } = Document.getInstance();
  return [null, id, activeDataSource?.id, levelId, configuration?.filters] as const;
}

const slotMapping = ({ dimensionId, filters }: DimensionSlot): DimensionMapping => ({ id: dimensionId, filters });

function hasElement(element: MappingContextRecord): boolean {
  const type = DataUtil.getElementType(element);
  if (type === CubeAxisElementType.MEASURE) return Boolean(activeCube()?.getMeasureByID(element.id));
  return type === CubeAxisElementType.ATTRIBUTE && Boolean(activeCube()?.getAttributeByID(element.id));
}

/** Answers questions about the mappings of the document being designed. */
export const DataUtil = {
  /** With `useFilterValues`, members that the filter names are taken on trust, without asking the server. */
  async getMembersForDimensionMapping(mapping: OptionalMapping, useFilterValues = true): Promise<Member[]> {
    const { named, limit } = choiceOf(mapping);
    if (named && useFilterValues) return named;
    if (mapping?.id == null) return [];
    const [members = []] = await Zaderudar.getInstance().getDimensionMembers(...levelQuery(mapping.id));
    return (
      named?.flatMap(({ value }) => members.find((member) => member.value === value) ?? []) ?? members.slice(0, limit)
    );
  },

  async getMemberCountForDimensionMapping(mapping: OptionalMapping, useFilterValues = true): Promise<number> {
    const { named, limit } = choiceOf(mapping);
    if (named) return (await DataUtil.getMembersForDimensionMapping(mapping, useFilterValues)).length;
    if (mapping?.id == null) return 0;
    return Math.min(limit, await Zaderudar.getInstance().getDimensionMemberCount(...levelQuery(mapping.id)));
  },

  getMembersForDimensionSlotMapping(slot: DimensionSlot, useFilterValues = true): Promise<Member[]> {
    return DataUtil.getMembersForDimensionMapping(slotMapping(slot), useFilterValues);
  },

  getMemberCountForDimensionSlotMapping(slot: DimensionSlot, useFilterValues = true): Promise<number> {
    return DataUtil.getMemberCountForDimensionMapping(slotMapping(slot), useFilterValues);
  },

  /** The names of a set's measures and attributes; with a flag, records that add a preview value or the data type. */
  async getDataForSet(
    set?: MappingContextRecord | null,
    withValues = false,
    withDataTypes = false,
  ): Promise<SetEntry[]> {
    return (set?.elements ?? []).flatMap((element): SetEntry[] => {
      const type = DataUtil.getElementType(element);
      if (type === CubeAxisElementType.MEASURE) {
        const { name, dataType } = activeCube()?.getMeasureByID(element.id) ?? {};
        if (!withValues && !withDataTypes) return [name];
        return [{ name, ...(withValues && { value: previewValue() }), ...(withDataTypes && { dataType }) }];
      }
      if (type === CubeAxisElementType.ATTRIBUTE) {
        const name = activeCube()?.getAttributeByID(element.id)?.name;
        return [withValues ? { name, value: StringUtil.getLoremWord() } : name];
      }
      console.error(`Unsupported element type for element: ${JSON.stringify(element)}`);
      return [];
    });
  },

  /** Whether the active data source still has what the context names. */
  isValidMappingContext(context?: MappingContextRecord | null): boolean {
    const source = Document.getInstance().activeDataSource;
    switch (context?.type) {
      case MappingType.FIELD_GROUP:
        return Boolean(source?.getFieldGroupByID(context.id));
      case MappingType.FIELD:
        return Boolean(source?.getFieldByID(context.id) ?? activeCube()?.getLevelByID(context.id));
      case MappingType.DIMENSION:
        return Boolean(activeCube()?.getLevelByID(context.id));
      case MappingType.MEASURE:
        return hasElement(context);
      case MappingType.CUBE_AXIS: {
        const elements = context.sets?.flatMap((set) => set.elements ?? []) ?? [];
        return elements.length > 0 && elements.every(hasElement);
      }
      default:
        return false;
    }
  },

  getElementType({ type, attributeId, measureId }: MappingContextRecord): string | undefined {
    if (type) return type;
    if (attributeId != null) return CubeAxisElementType.ATTRIBUTE;
    return measureId != null ? CubeAxisElementType.MEASURE : undefined;
  },
};
