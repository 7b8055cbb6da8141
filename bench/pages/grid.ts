// The page's half of the grid benchmark.
import { writeCsv } from 'engine/format/csv';
import { packDocument } from 'engine/format/pack';
import { range } from 'es-toolkit';
import { installDeviceHost } from 'host/device-host';
import { fileStore } from 'host/files/file-store';
import { Container, type DisplayObject, Graphics, Text } from 'pixi.js-legacy';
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
/** The first frames after a change of scene are not counted. */
const SWITCHING_FRAMES = 2;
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

export type Scene = 'grid' | 'bare';

let widget: StravelWidget;
const bareScene = new Container();
const scrollers: Partial<Record<Scene, (distance: number) => void>> = {};
const actions: string[] = [];

/** Shows a grid of that many rows at its deepest level, and answers the actions of that reset other than for rows. */
export async function mount(rowCount: number, isOnWebGL = false): Promise<number> {
  await installDeviceHost();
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
  if (isOnWebGL && !('gl' in grid.options.renderer.renderer)) throw new Error('The grid is not on WebGL.');
  scrollers.grid = (distance) => grid.jumpTo(0, grid.scrollView.verticalScrollPosition + distance);
  return actions.filter((action) => action !== 'descendants').length;
}

/** Moves at a fling's speed and marks each frame in the trace. The render quality stays full, as no speed is reported. */
export async function fling(scene: Scene, frames: number, direction = 1): Promise<void> {
  const { stage } = widget.grid.options.renderer;
  for (const child of stage.children) child.visible = (child === bareScene) === (scene === 'bare');
  for (let frame = -SWITCHING_FRAMES; frame <= frames; frame++) {
    await nextFrame();
    console.timeStamp(frame >= 0 && frame < frames ? scene : 'switch');
    scrollers[scene]?.(STEP * direction);
  }
}

/** How many actions it takes to scroll back over rows that have been shown. */
export async function actionsScrollingBack(frames: number): Promise<number> {
  actions.length = 0;
  await fling('grid', frames, -1);
  return actions.length;
}

function shownIn(object: DisplayObject): DisplayObject[] {
  if (!object.visible || !object.renderable) return [];
  return [object, ...(object instanceof Container ? object.children.flatMap(shownIn) : [])];
}

/**
 * Adds a scene of as many plain texts and graphics as the grid's rows show now, which are rewritten as they come round
 * again. It has nothing for the grid's icons, headers and shadows.
 */
export function addBareScene(): void {
  const { options, rows, rowHeaders, rowsHeight } = widget.grid;
  const rowCount = Math.ceil(rowsHeight / ROW_HEIGHT) + 1;
  const shown = [rows, rowHeaders].flatMap((pane) => shownIn(pane.itemContainer.displayObject));
  const style = createTextStyle({ fontSize: 14, fontFamily: Environment.fontFamily() });
  const bareRows = range(rowCount).map((index) => {
    const row = bareScene.addChild(new Container());
    const share = <Part extends Container>(kind: abstract new (...args: never[]) => Part, make: () => Part) =>
      range(index, shown.filter((object) => object instanceof kind).length, rowCount).map((_, slot) =>
        Object.assign(row.addChild(make()), { x: slot * 150 }),
      );
    return { row, graphics: share(Graphics, () => new Graphics()), texts: share(Text, () => new Text('', style)) };
  });
  options.renderer.addChild(bareScene);

  let next = 0;
  scrollers.bare = (distance) => {
    bareScene.y -= distance;
    for (; next * ROW_HEIGHT < rowsHeight - bareScene.y; next++) {
      const { row, graphics, texts } = bareRows[next % rowCount];
      row.y = next * ROW_HEIGHT;
      for (const [slot, text] of texts.entries()) text.text = String(next * 7919 + slot);
      const [line, ...bars] = graphics;
      line.clear().lineStyle(1, 0x0380c2).moveTo(0, 0);
      for (const month of range(1, MONTHS)) line.lineTo(month * 20, (next * month) % ROW_HEIGHT);
      const length = 40 + (next % 100);
      for (const bar of bars) bar.clear().beginFill(0xcccccc).drawRect(0, 0, length, 10);
    }
    options.renderer.invalidate();
  };
}
