/*
 * Chooses how the values of one data object are drawn in a list's cells, and supplies both the
 * views and the code that fills them. `painterFor` goes by the generator first and the kind
 * second, and returns an object whose `create` makes a view and whose `fill` turns a row's data
 * into what that view shows. The chart painters share one generator among all their views, so what
 * they set on it holds for the whole column. Two of them also keep the record filled last, from
 * which the generator's label callback takes its formats.
 */
import type { DataObjectRecord } from 'platform/engine-protocol/configuration';
import type { FieldDefinition } from 'platform/engine-protocol/data';
import { setProperties } from 'platform/set-properties';
import type { ChartValues } from 'qv/chartkit/data/chart-values';
import { MicroChartCell } from 'qv/chartkit/view/layers/plot/micro-chart-cell';
import { MicroChartGenerator } from 'qv/chartkit/view/layers/plot/micro-chart-generator';
import { microChartLabel } from 'qv/chartkit/view/layers/plot/micro-chart-label';
import { MicroChartView } from 'qv/chartkit/view/layers/plot/micro-chart-view';
import { DataObjectTypes } from 'qv/data/data-object-types';
import type { Renderer } from 'qv/display/renderer';
import { Alignment } from 'qv/layout/alignment';
import type { PkData } from 'qv/pelisk/pk-data';
import { forSkin } from 'qv/styles/skin';
import { PixiLabel } from 'qv/ui/pixi-label';
import type { PixiView } from 'qv/ui/pixi-view';
import { DoChartData } from 'qv/veveravod/client/dto/do-chart-data';
import { DoComparisonData } from 'qv/veveravod/client/dto/do-comparison-data';
import { DoSingleValueData } from 'qv/veveravod/client/dto/do-single-value-data';
import { LabelType } from 'qv/veveravod/configuration/label-type';
import type { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';
import { DataBarCell } from 'qv/widgets/components/data-bar-cell';
import { valueText } from 'qv/widgets/components/value-text';
import { DorvanCell } from 'qv/widgets/dorvan/dorvan-cell';
import type { CellStyle } from 'qv/widgets/dorvan/row-metrics';

export interface PainterContext {
  dataObject: DataObjectRecord;
  metadata: WidgetMetadata;
  renderer: Renderer;
  /** Only the kinds that are drawn as micro charts have one. */
  generator?: MicroChartGenerator;
}

/** How the values of one swipe group are drawn. */
export interface SwipePainter<View extends PixiView = PixiView> {
  /** Whether the rows are drawn to one scale, which must be set on the generator. */
  sharesRange?: boolean;
  /** A total is off the rows' scale, so a summary shows its figures in place of a bar. */
  create(isSummary: boolean): View;
  fill(view: View, data: PkData): void;
  restyle?(style: CellStyle): void;
}

const DATA_BAR_HEIGHT_TABLET = 20;
const DATA_BAR_HEIGHT_CHART = 30;
const VALUE_COLORS = { LIGHT: '#262626', DARK: '#BBBBBB' };
const VALUE_INSET = 10;
const TOTAL_LOOK = { labelType: LabelType.FULL_VALUE, expandedLabelWidth: 90 };

/** A stacked chart has only half a row, and the title's line leaves room above it. */
const CHART_LOOKS = {
  SPLIT: { dataBarHeight: DATA_BAR_HEIGHT_TABLET, paddingTop: 12, paddingBottom: 12 },
  STACKED: { dataBarHeight: MicroChartGenerator.DATA_BAR_HEIGHT_DEFAULT, paddingTop: 2, paddingBottom: 10 },
};

function definitionsOf(data: PkData, { fields }: WidgetMetadata): FieldDefinition[] {
  // A field without a definition yields an empty array, which flatMap drops, so the result can be
  // shorter than the data's fields.
  return data.fields.flatMap(({ id }) => fields[id ?? ''] ?? []);
}

class ChartView extends MicroChartView {
  constructor({ generator, renderer }: PainterContext) {
    super(new MicroChartCell(generator, renderer));
  }

  set data(data: ChartValues | null | undefined) {
    this.cell.data = data;
  }
}

function chartPainter(context: PainterContext, generator: MicroChartGenerator): SwipePainter<ChartView> {
  const { dataObject, metadata } = context;
  // Replaced by each fill and read by the callback below, so labels get the formats of the row
  // filled last. Where formats differ between rows, a row's labels must be made before the next
  // row is filled. The empty record serves until the first fill.
  let record = new DoChartData();
  generator.labelFormatterCallback = (series, index, value, isAbbreviated) =>
    microChartLabel(value, record.getValueFormat(series, index), isAbbreviated);
  return {
    create: () => new ChartView(context),
    fill(view, data) {
      record = DoChartData.initWithPeliskData(data, metadata.fields, metadata.fieldFormats, dataObject.chartType);
      generator.fields = definitionsOf(data, metadata);
      view.data = record.seriesData;
    },
    // Both looks set the same three properties, so a change of style leaves nothing of the former
    // look behind.
    restyle: (style) => Object.assign(generator, CHART_LOOKS[style]),
  };
}

function comparisonPainter(context: PainterContext, generator: MicroChartGenerator): SwipePainter<ChartView> {
  const { fields, fieldFormats } = context.metadata;
  let record = new DoComparisonData();
  // Formats go by series alone here, whereas the chart painter also asks by index.
  generator.labelFormatterCallback = (series, _index, value, isAbbreviated) =>
    microChartLabel(value, record.fieldFormats[series], isAbbreviated);
  return {
    sharesRange: true,
    create(isSummary) {
      const view = new ChartView(context);
      view.cell.hideChart = isSummary;
      // The rows' views draw with this generator too, so making a summary gives them full values
      // and the label width of 90 as well.
      if (isSummary) Object.assign(generator, TOTAL_LOOK);
      return view;
    },
    fill(view, data) {
      record = DoComparisonData.initWithPeliskData(data, fields, fieldFormats);
      generator.fields = definitionsOf(data, context.metadata);
      view.data = record.source;
    },
  };
}

function dataBarPainter(context: PainterContext, generator: MicroChartGenerator): SwipePainter<DataBarCell> {
  const { metadata, renderer } = context;
  const paddings = { paddingLeft: 0, paddingRight: 10, paddingTop: 0, paddingBottom: 0 };
  Object.assign(generator, paddings, { dataBarHeight: DATA_BAR_HEIGHT_CHART });
  return {
    sharesRange: true,
    create(isSummary) {
      const view = new DataBarCell({ renderer });
      // Without a bar the cell has only the figures to show, which keeps a total such as 500 from
      // being measured against rows of at most 40.
      if (!isSummary) view.bar = new ChartView(context);
      return view;
    },
    fill(view, data) {
      // The cell takes the whole record, not just its series as a chart view does.
      view.data = DoChartData.initWithPeliskData(data, metadata.fields, metadata.fieldFormats);
    },
  };
}

function valuePainter({ metadata, renderer }: PainterContext): SwipePainter<PixiLabel> {
  const style = { fontSize: DorvanCell.LABEL_FONT_SIZE, fill: forSkin(VALUE_COLORS) };
  const look = { style, vAlign: Alignment.MIDDLE, paddingLeft: VALUE_INSET, truncate: true };
  return {
    create: () => setProperties(new PixiLabel({ renderer }), look),
    fill(view, data) {
      const record = DoSingleValueData.initWithPeliskData(data, metadata.fields, metadata.fieldFormats);
      view.label = valueText(record.value, record.fieldFormats[0]);
      // Set on every fill, so that a label filled again with a text does not keep a number's
      // setting.
      view.shrink = typeof record.value === 'number';
    },
  };
}

/** Tables and texts have no form that fits into a row, so the rows only name their kind. */
function placeholderPainter(context: PainterContext): SwipePainter<PixiLabel> {
  return {
    ...valuePainter(context),
    // Overrides the `fill` spread in above, so it must stay after the spread; only `create` is
    // taken over.
    fill(view) {
      view.label = context.dataObject.type;
    },
  };
}

/**
 * A kind that is given a generator needs an entry here, because `painterFor` calls what it finds
 * without a check.
 */
const CHART_PAINTERS: Record<string, (context: PainterContext, generator: MicroChartGenerator) => SwipePainter> = {
  [DataObjectTypes.CHART]: chartPainter,
  [DataObjectTypes.COMPARE]: comparisonPainter,
  [DataObjectTypes.DATA_BARS]: dataBarPainter,
  [DataObjectTypes.BAR]: dataBarPainter,
};

/** The painter for a data object's kind. It sets the generator up for a list's rows. */
export function painterFor(context: PainterContext): SwipePainter {
  const { dataObject, generator } = context;
  // The generator decides before the kind does: a comparison that comes without one gets the
  // placeholder and shows its type as text.
  if (generator) {
    generator.comparison = dataObject.comparison;
    return CHART_PAINTERS[dataObject.type](context, generator);
  }
  return dataObject.type === DataObjectTypes.SINGLE_VALUE ? valuePainter(context) : placeholderPainter(context);
}
