import { attempt } from 'es-toolkit';
import type { NodeRecord } from 'platform/engine-protocol/data';
import { OrlaniData } from 'qv/data/orlani-data';
import { ViewType } from 'qv/data/view-type';
import { parseJsonBody } from 'qv/utils/json-body';
import { QueryStringUtil } from 'qv/utils/query-string-util';
import { DeveloperOptions } from 'qv/veveravod/client/developer-options';
import type { DocumentViewOptions } from 'qv/veveravod/client/document/document-view';
import type { DocumentViewName } from 'qv/veveravod/client/document/document-views';

/** All that the document screen can give to a view. */
export type OpenDocument = DocumentViewOptions & Required<Pick<DocumentViewOptions, 'filters' | 'libraryItem'>>;

/** The title that a link's `defaults` select: the last value of the first selection. Malformed ones select nothing. */
export function selectedTitleOf(link: string | undefined): unknown {
  const [, query] = attempt(() => QueryStringUtil.urlToObject(link ?? '', true));
  const selection = parseJsonBody<{ selections: unknown[] }>(query?.defaults)?.selections?.[0];
  return selection instanceof Object ? Object.values(selection).at(-1) : undefined;
}

async function selectFilter({
  reportID,
  document,
  filters,
  appServiceResource,
}: OpenDocument): Promise<NodeRecord | undefined> {
  const isDeep = (document.metadata.configuration.hierarchy?.length ?? 0) > 1;
  const candidates = isDeep ? await OrlaniData.leaves(reportID, null, 0, 1) : filters;
  const selectedTitle = selectedTitleOf(appServiceResource?.url);
  return candidates.find(({ title }) => title === selectedTitle) ?? candidates[0];
}

/** The view for a document and the options to build it with; nothing for a view type that the app does not show. */
export async function chooseView(open: OpenDocument): Promise<[DocumentViewName, DocumentViewOptions] | undefined> {
  const { filters, libraryItem, parentNavigationController, ...options } = open;
  const viewType = options.document.viewType || libraryItem.viewType;
  switch (viewType) {
    case ViewType.ROVEN: {
      const dashboard = { ...options, filters, selectedFilter: await selectFilter(open) };
      return DeveloperOptions.getInstance().rovenV1
        ? ['CLASSIC_ROVEN', { ...dashboard, parentNavigationController }]
        : ['ROVEN', dashboard];
    }
    case ViewType.STRAVEL:
    case ViewType.GRAVO:
      return ['STRAVEL', { ...options, viewType }];
    case ViewType.DORVAN:
      return ['DORVAN', options];
    case ViewType.KIRVO:
      return ['KIRVO', { ...options, filters, libraryItem }];
    default:
      return undefined;
  }
}
