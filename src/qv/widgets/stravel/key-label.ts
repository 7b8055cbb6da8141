import type { NodeRecord } from 'platform/engine-protocol/data';
import { NumberFormatter2 } from 'qv/data/formatters/number-formatter';
import { OrlaniDataNode } from 'qv/data/orlani-data-node';
import { PkFieldType } from 'qv/pelisk/pk-field-type';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';

type KeyNode = Partial<Pick<NodeRecord, 'title' | 'depth' | 'hiddenParents'>>;

/** A node's title and, where it has namesakes, its hidden parents. On two lines, neither can push the other out. */
export function keyLabel(node: KeyNode, metadata: WidgetMetadata, separator: ' ' | '\n' = ' '): string {
  const title = keyTitle(node, metadata);
  return node.hiddenParents ? `${title}${separator}(${node.hiddenParents.join(', ')})` : title;
}

/** A node's title in the format of its level. A level of numbers or dates without a format takes the first level's. */
function keyTitle({ title = '', depth = 1 }: KeyNode, metadata: WidgetMetadata): string {
  const levels = metadata.stravelConfiguration.hierarchy;
  const [own, first] = [OrlaniDataNode.nodeDepthToLevel(depth, levels) ?? 0, 0].map(
    (level) => metadata.fields[levels[level]?.id],
  );
  if (typeof title === 'string' || PkFieldType.isString(own?.dataType)) return String(title);
  const field = [own, first].find((candidate) => candidate?.format);
  return field ? NumberFormatter2.format(title, field) : String(title);
}
