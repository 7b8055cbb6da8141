/*
 * Draws a small chart into a scene of its own and puts that scene's view on the page. The
 * constructor hands over the data once, while configure can be called again whenever the data
 * object's settings change. The width is known only once the element has been laid out, so layout
 * passes it on to both the cell and the scene.
 */
import type { DataObjectRecord } from 'platform/engine-protocol/configuration';
import { setProperties } from 'platform/set-properties';
import { MicroChartCell } from 'qv/chartkit/view/layers/plot/micro-chart-cell';
import { MicroChartGenerator } from 'qv/chartkit/view/layers/plot/micro-chart-generator';
import { microChartLabel } from 'qv/chartkit/view/layers/plot/micro-chart-label';
import { Renderer } from 'qv/display/renderer';
import { View2 } from 'qv/ui/view2';
import type { DoChartData } from 'qv/veveravod/client/dto/do-chart-data';
import { LEGEND_ROW_HEIGHT } from 'qv/veveravod/client/legend/legend-screen';

/** The micro chart that a legend explains. Its canvas is transparent, so it stands on the page of either skin. */
export class LegendPreview extends View2 {
  /**
   * The width of 1 is a placeholder until layout sets the real one.
   */
  private readonly scene = new Renderer(1, LEGEND_ROW_HEIGHT, null, true);
  private readonly cell = new MicroChartCell(null, this.scene);

  constructor(
    dataObject: DataObjectRecord,
    private readonly chart: DoChartData,
  ) {
    super({ className: 'legend-preview section', width: '100%', height: LEGEND_ROW_HEIGHT });
    setProperties(this.cell, { data: chart.seriesData, height: LEGEND_ROW_HEIGHT });
    this.scene.addChild(this.cell);
    this.$el.append(this.scene.view);
    this.configure(dataObject);
  }

  /** Shows the data object's settings as they are now. */
  configure(dataObject: DataObjectRecord): void {
    // Each call makes a new generator, whose label callback is set before the cell receives it.
    // The series data stays as it was given to the constructor.
    const generator = MicroChartGenerator.initWithConfiguration(dataObject);
    generator.labelFormatterCallback = (series, index, value, isAbbreviated) =>
      microChartLabel(value, this.chart.getValueFormat(series, index), isAbbreviated);
    this.cell.configuration = generator;
  }

  override layout(): void {
    super.layout();
    // An element that is not on the page has a clientWidth of 0, which becomes 1 here; 320 stays
    // 320. The scene then takes the same width, so the two cannot drift apart.
    this.cell.width = Math.max(1, this.el.clientWidth);
    this.scene.resize(this.cell.width, LEGEND_ROW_HEIGHT);
  }

  override destroy(): this {
    // The cell goes first, while the view that holds its scene still exists.
    this.cell.destroy();
    return super.destroy();
  }
}
