// The page's half of the grid benchmark.
import { writeCsv } from 'engine/format/csv';
import { packDocument } from 'engine/format/pack';
import { range } from 'es-toolkit';
import { installDeviceHost } from 'host/device-host';
import { fileStore } from 'host/files/file-store';
import { Container, type DisplayObject, Graphics, Sprite, Text } from 'pixi.js-legacy';
import { pictureTexture } from 'qv/chartkit/view/layers/plot/micro-chart-pictures';
import { EngineQueue } from 'qv/data/engine-queue';
import { OrlaniData } from 'qv/data/orlani-data';
import { Environment } from 'qv/environment/environment';
import { createTextStyle } from 'qv/utils/pixi-util';
import { WidgetMetadata } from 'qv/veveravod/configuration/widget-metadata';
import { StravelStyles } from 'qv/widgets/stravel/pixi/stravel-styles';
import { StravelWidget } from 'qv/widgets/stravel/stravel-widget';

const SIZE = { width: 1024, height: 700 };
const STORES_PER_REGION = 49;
const MONTHS = 6;
/** Three pixels per millisecond, at 60 frames a second. */
const STEP = 50;
const { ROW_HEIGHT } = StravelStyles;

const nextFrame = () => new Promise(requestAnimationFrame);

function gridFile(rowCount: number): Blob {
  const stores = range((rowCount / (STORES_PER_REGION + 1)) * STORES_PER_REGION);
  const records = stores.flatMap((store) =>
    range(1, MONTHS + 1).map((month) => ({
      region: `Region ${Math.floor(store / STORES_PER_REGION)}`,
      store: `Store ${store}`,
      month: `2025-0${month}-01`,
      sales: 1000 + ((store * 7919 + month * 104_729) % 9000),
      plan: 5000,
    })),
  );
  const description: Parameters<typeof packDocument>[0] = {
    title: 'Stores',
    viewType: 'STRAVEL',
    fields: [
      { id: 'region', name: 'Region' },
      { id: 'store', name: 'Store' },
      { id: 'month', name: 'Month', dataType: 'DATE' },
      { id: 'sales', name: 'Sales', dataType: 'CURRENCY' },
      { id: 'plan', name: 'Plan', dataType: 'CURRENCY' },
    ],
    hierarchy: ['region', 'store'],
    dataObjects: [
      {
        id: 'trend',
        type: 'CHART',
        title: 'Trend',
        chartType: 'LINE_CHART',
        dimensions: ['month'],
        measures: ['sales'],
        indicators: [{ iconStyle: 'UP_DOWN' }],
      },
      { id: 'toPlan', type: 'COMPARISON', title: 'To Plan', measures: ['sales', 'plan'] },
    ],
    columns: ['trend', 'sales', 'toPlan'],
  };
  return new Blob([packDocument(description, writeCsv(records))]);
}

let widget: StravelWidget;
let scrollBy: (distance: number) => void;
const actions: string[] = [];

/** Shows a grid of that many rows at its deepest level, and answers the actions of that reset other than for rows. */
export async function mount(rowCount: number): Promise<number> {
  installDeviceHost();
  const { send } = EngineQueue.prototype;
  EngineQueue.prototype.send = function (action, args) {
    actions.push(action);
    return send.call(this, action, args) as never;
  };
  await fileStore.write('/grid.zpx', gridFile(rowCount));
  const reportID = await OrlaniData.openReport('/grid.zpx');
  const record = await OrlaniData.document(reportID);
  widget = new StravelWidget({ reportID, document: record, widgetMetadata: new WidgetMetadata(record.metadata) });
  const holder = document.createElement('div');
  holder.style.cssText = `position: relative; width: ${SIZE.width}px; height: ${SIZE.height}px`;
  document.body.replaceChildren(holder);
  holder.append(widget.el);
  widget.layout();

  // A region in the middle, so that the reset has a node to find and the fling starts deep in the list.
  const [middle] = await OrlaniData.children(reportID, null, rowCount / (STORES_PER_REGION + 1) / 4, 1);
  widget.focalNode = middle;
  actions.length = 0;
  widget.currentLevel = 1;
  await widget.whenIdle();
  const { grid } = widget;
  if (grid.rowCount !== rowCount) throw new Error(`The grid has ${grid.rowCount} rows.`);
  scrollBy = (distance) => grid.jumpTo(0, grid.scrollView.verticalScrollPosition + distance);
  return actions.filter((action) => action !== 'descendants').length;
}

/** Moves at a fling's speed and marks each frame in the trace. The render quality stays full, as no speed is reported. */
export async function fling(frames: number, direction = 1): Promise<void> {
  for (let frame = 0; frame < frames; frame++) {
    await nextFrame();
    console.timeStamp('frame');
    scrollBy(STEP * direction);
  }
}

/** How many actions it takes to scroll back over rows that have been shown. */
export async function actionsScrollingBack(frames: number): Promise<number> {
  actions.length = 0;
  await fling(frames, -1);
  return actions.length;
}

function shownIn(object: DisplayObject): DisplayObject[] {
  if (!object.visible) return [];
  return [object, ...(object instanceof Container ? object.children.flatMap(shownIn) : [])];
}

/** Replaces the grid by as many plain texts, graphics and icons, in rows that are rewritten as they come round again. */
export function mountBareScene(): void {
  const { options, rowsHeight } = widget.grid;
  const rowCount = Math.ceil(rowsHeight / ROW_HEIGHT) + 1;
  const shown = shownIn(options.renderer.stage);
  const perRow = (isOfKind: (object: DisplayObject) => boolean) =>
    range(Math.round(shown.filter(isOfKind).length / rowCount));
  const textSlots = perRow((object) => object instanceof Text);
  const graphicsSlots = perRow((object) => object instanceof Graphics);
  const iconSlots = perRow((object) => object instanceof Sprite && !(object instanceof Text));
  const style = createTextStyle({ fontSize: 14, fontFamily: Environment.fontFamily() });
  const content = new Container();
  const rows = range(rowCount).map(() => {
    const row = content.addChild(new Container());
    const graphics = graphicsSlots.map((slot) => Object.assign(row.addChild(new Graphics()), { x: slot * 150 }));
    const texts = textSlots.map((slot) => Object.assign(row.addChild(new Text('', style)), { x: slot * 150 }));
    for (const slot of iconSlots) row.addChild(new Sprite(pictureTexture('MicrochartAlertIconUp'))).x = slot * 150;
    return { row, graphics, texts };
  });
  options.renderer.stage.removeChildren();
  options.renderer.addChild(content);

  let next = 0;
  scrollBy = (distance) => {
    content.y -= distance;
    for (; next * ROW_HEIGHT < rowsHeight - content.y; next++) {
      const { row, graphics, texts } = rows[next % rowCount];
      row.y = next * ROW_HEIGHT;
      for (const [slot, text] of texts.entries()) text.text = String(next * 7919 + slot);
      const [line, ...bars] = graphics;
      line.clear().lineStyle(1, 0x0380c2).moveTo(0, 0);
      for (const month of range(1, MONTHS)) line.lineTo(month * 20, (next * month) % ROW_HEIGHT);
      for (const bar of bars)
        bar
          .clear()
          .beginFill(0xcccccc)
          .drawRect(0, 0, 40 + (next % 100), 10);
    }
    options.renderer.invalidate();
  };
}
