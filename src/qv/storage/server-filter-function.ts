import type { Content } from 'qv/storage/content';
import { FileType } from 'qv/storage/file-type';
import { isSupportedViewType } from 'qv/storage/supported-view-types';

/** How servers that know no view type for dashboards mark them. */
const DASHBOARD_SUMMARY = '(\\/)The Roven(\\/)';

/** Whether an entry of a server's listing is a folder, or a document that this app can open. */
export function serverFilterFunction({ isFolder, fileType, summary, view_type }: Content): boolean {
  if (isFolder || (fileType === FileType.ORLANI && summary === DASHBOARD_SUMMARY)) return true;
  return (fileType === FileType.VEVERAVOD || fileType === FileType.ORLANI) && isSupportedViewType(view_type);
}
