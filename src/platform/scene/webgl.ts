import { once } from 'es-toolkit';

const SOFTWARE_DRIVERS = /swiftshader|llvmpipe|software|basic render/i;

function driverName(): string {
  const gl = document.createElement('canvas').getContext('webgl');
  const info = gl?.getExtension('WEBGL_debug_renderer_info');
  const name: string = info ? gl?.getParameter(info.UNMASKED_RENDERER_WEBGL) : '';
  gl?.getExtension('WEBGL_lose_context')?.loseContext();
  return name;
}

/** WebKit claims an Apple driver on every system. Elsewhere than on Apple's, there may be no graphics processor at all. */
function isDisguised(name: string): boolean {
  return name.startsWith('Apple') && !/Mac OS X/.test(navigator.userAgent);
}

/** Facts about the browser's WebGL. */
export const WebGL = {
  /** Whether the main processor stands in for a graphics one. The 2D canvas is then several times faster. */
  isEmulated: once(() => {
    const name = driverName();
    return SOFTWARE_DRIVERS.test(name) || isDisguised(name);
  }),
};
