import type { ReportId } from 'platform/engine-protocol/actions';
import type { Filters } from 'qv/data/filters/filters';
import type { FieldFormat } from 'qv/data/formatters/field-format';
import type { ById } from 'qv/veveravod/configuration/widget-metadata';

/** The document's view, as the filter screens see it. They edit its filters in place, and it sends them. */
export interface FiltersDelegate {
  readonly reportID: ReportId;
  readonly fieldFormatsById: ById<FieldFormat>;
  readonly widgetPreferences: { filters: Filters };
}
