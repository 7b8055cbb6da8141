import { PixiUtil } from 'tour/framework/pixi-util';
import { PixiView } from 'tour/framework/pixi-view';
import { Renderer } from 'tour/framework/renderer';
import { RendererProvider } from 'tour/framework/renderer-provider';

/** The part of the tour's framework that needs the scene-graph library. */
export const sceneGraph = { PixiUtil, Renderer, RendererProvider, PixiView };
