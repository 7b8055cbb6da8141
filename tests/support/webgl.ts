import type { Page } from '@playwright/test';

/** The app shuns a WebGL that is only emulated, as it is in tests. This passes it off as a graphics card's. */
export function disguiseWebGL(page: Page): Promise<unknown> {
  return page.addInitScript(() => {
    const UNMASKED_RENDERER = 0x9246;
    const { getParameter } = WebGLRenderingContext.prototype;
    WebGLRenderingContext.prototype.getParameter = function (name: number) {
      return name === UNMASKED_RENDERER ? 'A graphics card' : getParameter.call(this, name);
    };
  });
}
