import type { NodeRecord } from 'platform/engine-protocol/data';
import type { FieldFormat } from 'qv/data/formatters/field-format';
import { NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { PkFieldType } from 'qv/pelisk/pk-field-type';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';

/** What the screens read of a node, be it the engine's record or a row of a node list. */
export type LevelNode = Partial<Pick<NodeRecord, 'reference' | 'title' | 'depth'>> & {
  count?: number | null;
  leafCount?: number | null;
  parent?: LevelNode | null;
};

/** The format of the level that the node belongs to. The root has none. */
export function levelFormatOf({ depth = 0 }: LevelNode, metadata: WidgetMetadata): FieldFormat | undefined {
  const level = metadata.stravelConfiguration.hierarchy[depth - 1];
  return level && metadata.fieldFormats[level.id];
}

/** The members of number and date levels are titled with a number, which is written in their level's format. */
export function formatTitle(title: LevelNode['title'], format: FieldFormat | undefined): string {
  if (typeof title !== 'number' || !format || PkFieldType.isString(format.dataType)) return String(title ?? '');
  return NumberFormatter2.format(title, format);
}

/** A node's title as its row shows it. */
export function titleOf(node: LevelNode, metadata: WidgetMetadata): string {
  return formatTitle(node.title, levelFormatOf(node, metadata));
}

/** The nodes from the top level down to this one. The root is not among them. */
export function lineageOf(node: LevelNode | null | undefined): LevelNode[] {
  return node?.depth ? [...lineageOf(node.parent), node] : [];
}
