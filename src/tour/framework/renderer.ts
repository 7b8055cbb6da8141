import { autoDetectRenderer, CanvasRenderer, type IRenderer, type IRendererOptions, settings } from 'pixi.js-legacy';
import { native } from 'platform/native';
import { Renderer as AppRenderer } from 'qv/display/renderer';
import { DevicePlatform } from 'qv/environment/device-platform';

settings.ROUND_PIXELS = false;

/** Draws between pixels, can always be transparent, and uses WebGL on Android only, without antialiasing. */
export class Renderer extends AppRenderer {
  protected override createRenderer(options: Partial<IRendererOptions>, allowWebGL: boolean): IRenderer {
    return allowWebGL && native.device?.platform === DevicePlatform.ANDROID
      ? autoDetectRenderer({ ...options, antialias: false })
      : new CanvasRenderer({ ...options, antialias: true });
  }
}
