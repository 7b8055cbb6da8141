// Lets journeys find and read what the app draws in the scene graph, much as locators do for page elements.
import { expect, type Page } from '@playwright/test';
import type { Container, DisplayObject, Matrix, Text } from 'pixi.js-legacy';
import type { Spot } from 'support/hand';

export interface Box extends Spot {
  width: number;
  height: number;
}

/** A display object that can be seen, in the viewport's coordinates. */
export interface Drawn {
  /** The `name` of its view, or its own. */
  name?: string;
  /** A view's box, or the extent of anything else. */
  box: Box;
  text?: string;
  /** A text's colour, as "#rrggbb". */
  color?: string;
  /** It is drawn from a cached bitmap. */
  isBitmap: boolean;
  children: Drawn[];
}

type SceneObject = DisplayObject & Partial<Pick<Text, 'text' | 'style'>>;
type Step = (found: Drawn[]) => Drawn[];

/** Runs in the page. It follows local transforms, since world transforms are stale inside bitmaps. */
function readScenes(): Drawn[] {
  const meet = (a: Box, b: Box) =>
    Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x) > 1 &&
    Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y) > 1;
  const boxOf = (object: DisplayObject, matrix: Matrix): Box => {
    const view = object.pixiView;
    const { x, y, width, height } = view
      ? { x: 0, y: 0, width: view.pixelWidth, height: view.pixelHeight }
      : object.getLocalBounds();
    const [a, b] = [matrix.apply({ x, y }), matrix.apply({ x: x + width, y: y + height })];
    return { x: Math.min(a.x, b.x), y: Math.min(a.y, b.y), width: Math.abs(b.x - a.x), height: Math.abs(b.y - a.y) };
  };
  const colorOf = (fill: unknown) =>
    typeof fill === 'number' ? `#${fill.toString(16).padStart(6, '0')}` : String(fill).toLowerCase();

  const read = (object: SceneObject, parent: Matrix, clips: Box[], parentBox?: Box): Drawn[] => {
    if (!object.visible || !object.renderable || object.alpha === 0 || object.isMask) return [];
    object.transform.updateLocalTransform();
    const matrix = parent.clone().append(object.localTransform);
    const box = boxOf(object, matrix);
    // A masked view is taken to show through the box of its parent.
    const inside = object.mask && parentBox ? [...clips, parentBox] : clips;
    const children = ((object.children ?? []) as DisplayObject[]).flatMap((child) => read(child, matrix, inside, box));
    if (children.length === 0 && !clips.every((clip) => meet(box, clip))) return [];
    const text = object.text?.trim() ? { text: object.text, color: colorOf(object.style?.fill) } : {};
    const name = object.pixiView?.name ?? object.name ?? undefined;
    return [{ name, box, isBitmap: object.cacheAsBitmap, children, ...text }];
  };

  return [...document.querySelectorAll('canvas')].flatMap((canvas) => {
    const stage: Container | undefined = canvas.sceneRenderer?.stage;
    if (!stage || !canvas.checkVisibility()) return [];
    const { x, y, width, height } = canvas.getBoundingClientRect();
    return read(stage, stage.localTransform.clone().identity().translate(x, y), [{ x, y, width, height }]);
  });
}

const descendants = (drawn: Drawn): Drawn[] => drawn.children.flatMap((child) => [child, ...descendants(child)]);
const inReadingOrder = (all: Drawn[]) => all.toSorted((a, b) => Math.round(a.box.y - b.box.y) || a.box.x - b.box.x);
const textsIn = (drawn: Drawn) => inReadingOrder([drawn, ...descendants(drawn)]).filter(({ text }) => text);
const matches = (wanted: string | RegExp, text = '') =>
  typeof wanted === 'string' ? text === wanted : wanted.test(text);

/** A way to some drawn objects, which is followed afresh at every question. What is scrolled out of sight is not found. */
export class SceneLocator {
  constructor(
    private readonly page: Page,
    private readonly steps: Step[] = [],
    private readonly description = 'scene',
  ) {}

  /** Goes on to the objects of this name inside the present ones. */
  named(name: string): SceneLocator {
    return this.narrow(name, (found) => found.flatMap(descendants).filter((drawn) => drawn.name === name));
  }

  /** Goes on to the texts inside the present objects that match. */
  getByText(wanted: string | RegExp): SceneLocator {
    return this.narrow(`"${wanted}"`, (found) => found.flatMap(textsIn).filter(({ text }) => matches(wanted, text)));
  }

  /** Keeps only the objects that hold such a text. */
  withText(wanted: string | RegExp): SceneLocator {
    const holds = (drawn: Drawn) => textsIn(drawn).some(({ text }) => matches(wanted, text));
    return this.narrow(`with "${wanted}"`, (found) => found.filter(holds));
  }

  /** Keeps only the objects whose part named "title" has this text. */
  titled(title: string): SceneLocator {
    const isTitle = (drawn: Drawn) => drawn.name === 'title' && textsIn(drawn)[0]?.text === title;
    return this.narrow(`titled "${title}"`, (found) => found.filter((drawn) => descendants(drawn).some(isTitle)));
  }

  /** Counts in reading order; a negative index from the end. */
  nth(index: number): SceneLocator {
    return this.narrow(`#${index}`, (found) => [inReadingOrder(found).at(index) ?? []].flat());
  }

  /** What there is at this moment, in reading order. For `expect.poll`, like `texts` and `text`. */
  readonly all = async (): Promise<Drawn[]> => {
    const scenes = await this.page.evaluate(readScenes);
    return inReadingOrder(this.steps.reduce((found, step) => step(found), scenes));
  };

  readonly texts = async (): Promise<string[]> => (await this.all()).flatMap(textsIn).map(({ text = '' }) => text);

  readonly text = async (): Promise<string> => (await this.texts()).join(' ');

  /** The colour of the first text. */
  readonly color = async (): Promise<string | undefined> => (await this.all()).flatMap(textsIn)[0]?.color;

  /** Waits until the first of them is there and the scene is at rest. */
  async box(): Promise<Box> {
    await expect.poll(async () => (await this.all()).length, `${this.description} is drawn`).toBeGreaterThan(0);
    await sceneAtRest(this.page);
    const [first] = await this.all();
    return first ? first.box : this.box();
  }

  /** A place for a hand, by fractions of the box; by default its centre. */
  async spot(across = 0.5, down = 0.5): Promise<Spot> {
    const { x, y, width, height } = await this.box();
    return { x: Math.round(x + across * width), y: Math.round(y + down * height) };
  }

  private narrow(description: string, step: Step): SceneLocator {
    return new SceneLocator(this.page, [...this.steps, step], `${this.description} > ${description}`);
  }
}

/** Everything that the page's canvases show. */
export function sceneOf(page: Page): SceneLocator {
  return new SceneLocator(page);
}

/** How often the page's scenes are drawn during so many animation frames. */
export function countDraws(page: Page, frames: number): Promise<number> {
  return page.evaluate(async (frameCount) => {
    let draws = 0;
    const count = () => draws++;
    const renderers = [...document.querySelectorAll('canvas')].flatMap(
      (canvas) => canvas.sceneRenderer?.renderer ?? [],
    );
    for (const renderer of renderers) renderer.on('postrender', count);
    for (let frame = 0; frame < frameCount; frame++) await new Promise(requestAnimationFrame);
    for (const renderer of renderers) renderer.off('postrender', count);
    return draws;
  }, frames);
}

const QUIET_FRAMES = 8;

/** Waits until nothing moves or is being redrawn. */
export async function sceneAtRest(page: Page): Promise<void> {
  await expect.poll(() => countDraws(page, QUIET_FRAMES), { message: 'the scene is at rest', intervals: [0] }).toBe(0);
}
