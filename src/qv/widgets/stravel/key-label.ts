import type { NodeRecord } from 'platform/engine-protocol/data';
import { NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { OrlaniDataNode } from 'qv/data/orlani-data-node';
import { PkFieldType } from 'qv/pelisk/pk-field-type';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';

/** A node's title in the format of its level. A level of numbers or dates without a format takes the first level's. */
export function keyLabel(
  { title = '', depth = 1 }: Partial<Pick<NodeRecord, 'title' | 'depth'>>,
  metadata: WidgetMetadata,
): string {
  const levels = metadata.stravelConfiguration.hierarchy;
  const [own, first] = [OrlaniDataNode.nodeDepthToLevel(depth, levels) ?? 0, 0].map(
    (level) => metadata.fields[levels[level]?.id],
  );
  if (typeof title === 'string' || PkFieldType.isString(own?.dataType)) return String(title);
  const field = [own, first].find((candidate) => candidate?.format);
  return field ? NumberFormatter2.format(title, field) : String(title);
}
