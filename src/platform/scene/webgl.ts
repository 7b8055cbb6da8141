import { once } from 'es-toolkit';

const SOFTWARE_DRIVERS = /swiftshader|llvmpipe|software|basic render/i;

function driverName(): string {
  const gl = document.createElement('canvas').getContext('webgl');
  const info = gl?.getExtension('WEBGL_debug_renderer_info');
  const name: string = info ? gl?.getParameter(info.UNMASKED_RENDERER_WEBGL) : '';
  gl?.getExtension('WEBGL_lose_context')?.loseContext();
  return name;
}

/** Facts about the browser's WebGL. */
export const WebGL = {
  /** Whether the main processor stands in for a graphics one. The 2D canvas is then several times faster. */
  isEmulated: once(() => SOFTWARE_DRIVERS.test(driverName())),
};
