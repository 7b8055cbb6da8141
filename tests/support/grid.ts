// Shows a grid of the real engine in the page, and reads what it has drawn.
import { Container, type DisplayObject, Text } from 'pixi.js-legacy';
import type { PixiView } from 'qv/ui/pixi-view';
import { StravelWidget, type StravelWidgetOptions } from 'qv/widgets/stravel/stravel-widget';
import type { Fixture } from 'support/document-fixtures';
import { openDocument } from 'support/documents';
import { onTestFinished } from 'vitest';

/** A grid that has loaded its first level, 700 by 435 pixels, until the test ends. Ten rows of a hierarchy fit. */
export async function mountGrid(fixture: Fixture, options: Partial<StravelWidgetOptions> = {}): Promise<StravelWidget> {
  const widget = new StravelWidget({ ...(await openDocument(fixture)), ...options });
  const holder = document.createElement('div');
  holder.style.cssText = 'position: fixed; left: 0; top: 0; width: 700px; height: 435px';
  holder.append(widget.el);
  document.body.append(holder);
  onTestFinished(() => {
    widget.destroy();
    holder.remove();
  });
  widget.layout();
  await widget.reset();
  return widget;
}

export async function goToLevel(widget: StravelWidget, level: number): Promise<void> {
  widget.currentLevel = level;
  await widget.whenIdle();
}

function textsIn(object: DisplayObject): string[] {
  if (!object.visible || !object.renderable || object.alpha === 0) return [];
  if (object instanceof Text) return object.text.trim() ? [object.text] : [];
  return object instanceof Container ? object.children.flatMap(textsIn) : [];
}

/** The texts of each item that a pane shows, from the top, with the item's place in the pane. */
export function itemsOf(pane: PixiView & { itemContainer: PixiView }): { x: number; y: number; texts: string[] }[] {
  const content = pane.itemContainer.displayObject;
  return content.children
    .map((item) => ({ x: content.x + item.x, y: content.y + item.y, texts: textsIn(item) }))
    .filter(({ texts }) => texts.length > 0)
    .sort((a, b) => a.y - b.y || a.x - b.x);
}
