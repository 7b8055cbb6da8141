// The other journeys draw on the 2D canvas. A real device draws on WebGL.
import type { Page } from '@playwright/test';
import { DEVICES, expect, test } from 'support/journey';
import { sceneAtRest, sceneOf } from 'support/page-scene';
import { disguiseWebGL } from 'support/webgl';

test.use({ ...DEVICES.phone, deviceScaleFactor: 2 });

/** The share of the screen's pixels that differ clearly between two pictures of it. */
function difference(page: Page, ...pictures: [Buffer, Buffer]): Promise<number> {
  // The browser does the decoding. Arguments of `evaluate` must be serializable, so the pictures
  // travel as base64.
  return page.evaluate(
    async (files) => {
      const [first, second] = await Promise.all(
        files.map(async (file) => {
          const image = await createImageBitmap(new Blob([Uint8Array.from(atob(file), (byte) => byte.charCodeAt(0))]));
          const context = new OffscreenCanvas(image.width, image.height).getContext('2d');
          context?.drawImage(image, 0, 0);
          return context?.getImageData(0, 0, image.width, image.height).data ?? new Uint8ClampedArray();
        }),
      );
      // Counts RGBA channel values. One pixel in 100 turning from black to white changes 3 of 400
      // values, which gives 0.0075.
      return first.filter((channel, index) => Math.abs(channel - second[index]) > 48).length / first.length;
    },
    pictures.map((picture) => picture.toString('base64')),
  );
}

/** Takes the WebGL context away, as a phone does from an app in the background, and waits for the new one. */
function loseContext(page: Page): Promise<void> {
  return page.locator('.widget-navigation-controller canvas').evaluate(async (canvas: HTMLCanvasElement) => {
    // A canvas that already has a 2D context returns null here, so the error below also proves
    // that the view really draws on WebGL.
    const control = canvas.getContext('webgl2')?.getExtension('WEBGL_lose_context');
    if (!control) throw new Error('The view is not on WebGL.');
    // Listens before the loss, so that the event cannot be missed.
    const restored = new Promise((resolve) => canvas.addEventListener('webglcontextrestored', resolve));
    control.loseContext();
    await restored;
  });
}

test('on WebGL the dashboard and the grid look as on the 2D canvas, also after the context was lost', async ({
  app,
  page,
}) => {
  const blocks = sceneOf(page).named('block');
  const open = async (viewType: 'ROVEN' | 'STRAVEL') => {
    await app.openSample(viewType);
    await sceneOf(page).getByText(/^\$/).box();
    // `every` is true for an empty list too, so the wait for a text beginning with "$" comes
    // first.
    await expect.poll(async () => (await blocks.all()).every(({ isBitmap }) => isBitmap)).toBe(true);
    await sceneAtRest(page);
  };
  // Takes a new screenshot on each poll, until less than 1% differs.
  const expectPicture = (expected: Buffer) =>
    expect.poll(async () => difference(page, expected, await page.screenshot())).toBeLessThan(0.01);

  await app.start();
  const pictures = new Map<'ROVEN' | 'STRAVEL', Buffer>();
  for (const viewType of ['ROVEN', 'STRAVEL'] as const) {
    await open(viewType);
    pictures.set(viewType, await page.screenshot());
  }

  // The reference pictures are complete by now. The disguise precedes the reload, and the views
  // opened afterwards are compared before and after a context loss.
  await disguiseWebGL(page);
  await app.reload();
  for (const [viewType, picture] of pictures) {
    await open(viewType);
    await expectPicture(picture);
    await loseContext(page);
    await expectPicture(picture);
  }
});
