import type { Container } from 'pixi.js-legacy';
import type { DataObjectRecord } from 'platform/engine-protocol/configuration';
import type { NodeReference } from 'platform/engine-protocol/data';
import type { MicroChartGenerator } from 'qv/chartkit/view/layers/plot/micro-chart-generator';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { MicroChartUtil } from 'qv/utils/micro-chart-util';
import type { ById } from 'qv/veveravod/configuration/widget-metadata';
import type { ColumnContext } from 'qv/widgets/dorvan/list-column';
import { SwipeColumn } from 'qv/widgets/dorvan/swipe-column';
import { type SwipeGroup, SwipeGroupIndicator } from 'qv/widgets/dorvan/swipe-group-indicator';
import { type Side, sideOfEntry } from 'qv/widgets/dorvan/swipe-side';

/** The list, as its swipe groups see it. */
export interface SwipeHost {
  readonly scene: Container;
  readonly hasSummary: boolean;
  /** The listed node; none is the root. */
  readonly reference?: NodeReference;
  /** Which nodes below it are the rows. */
  readonly rows: 'children' | 'leaves';
  isShown(): boolean;
  /** The column is about to read its rows, which must bring its data. It needs the list's size and scroll position. */
  prepare(column: SwipeColumn): void;
}

const INDICATOR_WIDTH = 200;

function groupOf({ groupTitle, title = '', type }: DataObjectRecord): SwipeGroup {
  return { title: groupTitle ? `${groupTitle} : ${title}` : title, type };
}

/** The swipe groups of one list: which of them shows, their columns, made on first use, and the indicator. */
export class SwipeGroups {
  /** A document without columns has none. */
  readonly indicator?: SwipeGroupIndicator;

  private readonly dataObjects: DataObjectRecord[];
  private readonly columns = new Map<number, SwipeColumn>();
  private generators: ById<MicroChartGenerator> = {};
  private index: number;

  constructor(
    private readonly context: ColumnContext,
    private readonly host: SwipeHost,
    firstID?: string | null,
  ) {
    const { dataObjects, stravelConfiguration: configuration } = context.metadata;
    this.dataObjects = (configuration.columnDataObjects ?? []).flatMap(({ id }) => dataObjects[id] ?? []);
    this.index = Math.max(0, this.indexOf(firstID));
    if (this.dataObjects.length === 0) return;

    const indicator = new SwipeGroupIndicator({
      swipeGroups: this.dataObjects.map(groupOf),
      selectedIndex: this.index,
    });
    indicator.width = INDICATOR_WIDTH;
    this.indicator = indicator.on(PropertyChangeEvent.PROPERTY_CHANGE, (_event, { path }) => {
      if (path === 'selectedIndex') this.select(indicator.selectedIndex);
    });
  }

  get swipeID(): string | undefined {
    return this.dataObjects[this.index]?.id;
  }

  /** An id that names no group, as an old bookmark's may, changes nothing. */
  set swipeID(id: string | null | undefined) {
    this.select(this.indexOf(id));
  }

  /** The column on show. There is none before `start`. */
  get column(): SwipeColumn | undefined {
    return this.columns.get(this.index);
  }

  start(): void {
    const { reportID, metadata } = this.context;
    MicroChartUtil.getMicroChartConfigurations(reportID, metadata.stravelConfiguration).done((generators) => {
      this.generators = generators;
      if (this.indicator) this.bringIn();
    });
  }

  /** Shows the neighbouring group on that side. The last and the first are neighbours. */
  step(side: Side): void {
    const { length } = this.dataObjects;
    this.select((this.index + side + length) % length, side);
  }

  destroy(): void {
    this.indicator?.destroy();
    for (const column of this.columns.values()) column.destroy();
    this.columns.clear();
  }

  private indexOf(id: string | null | undefined): number {
    return this.dataObjects.findIndex((dataObject) => dataObject.id === id);
  }

  private select(index: number, side = sideOfEntry(this.index, index, this.dataObjects.length)): void {
    if (index === this.index || !this.indicator || !this.dataObjects[index]) return;
    const leaving = this.column;
    this.index = index;
    this.indicator.selectedIndex = index;
    if (!leaving) return;
    const slides = this.host.isShown();
    const oppositeSide = side > 0 ? -1 : 1;
    leaving.leave(slides ? oppositeSide : undefined);
    this.bringIn(slides ? side : undefined);
  }

  private bringIn(side?: Side): void {
    const column = this.column ?? this.createColumn();
    this.host.prepare(column);
    this.host.scene.addChild(column.scene);
    column.enter(side);
  }

  private createColumn(): SwipeColumn {
    const dataObject = this.dataObjects[this.index];
    const column = new SwipeColumn(this.context, dataObject, this.generators[dataObject.id], this.host.hasSummary);
    this.columns.set(this.index, column);
    column.load(this.host.reference, this.host.rows);
    return column;
  }
}
