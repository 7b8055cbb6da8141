import 'css/library/view-type-icon.css';
import { ViewType } from 'qv/data/view-type';
import { isSupportedViewType } from 'qv/storage/supported-view-types';

/** The classes of a view type's icon. Any type that this app doesn't open gets a plain document. */
export function viewTypeIcon(viewType: unknown): string {
  return isSupportedViewType(viewType) ? `qv-chart-icon ${ViewType.classify(viewType)}` : 'qv-chart-icon';
}
