import { getLogger } from 'platform/logging';
import type { RendererProvider } from 'qv/utils/renderer-provider';
import type { DocumentViewClass } from 'qv/veveravod/client/document/document-view';

/** STRAVEL also shows GRAVO documents. */
export type DocumentViewName = 'ROVEN' | 'CLASSIC_ROVEN' | 'STRAVEL' | 'DORVAN' | 'KIRVO';

/** Where each view's class comes from. They bring the scene graph with them, so the first screen does without them. */
export const DOCUMENT_VIEWS: Record<DocumentViewName, () => Promise<DocumentViewClass>> = {
  ROVEN: async () => (await import('qv/widgets/roven/roven-widget-view-controller2')).RovenWidgetViewController2,
  CLASSIC_ROVEN: async () => (await import('qv/widgets/roven/roven-widget-view-controller')).RovenWidgetViewController,
  STRAVEL: async () => (await import('qv/widgets/stravel/stravel-widget-view-controller')).StravelWidgetViewController,
  KIRVO: async () => (await import('qv/widgets/kirvo/kirvo-widget-view-controller')).KirvoWidgetViewController,
  DORVAN: async () => (await import('qv/widgets/dorvan/dorvan-widget-view-controller')).DorvanWidgetViewController,
};

const logger = getLogger('qv.veveravod.client.DocumentViews');

let renderers: RendererProvider | undefined;

/** Runs a download, and again with each new connection until it succeeds. */
function loadPersistently(load: () => Promise<unknown>): void {
  load().catch((error) => {
    logger.error('A document view could not be loaded', error);
    addEventListener('online', () => loadPersistently(load), { once: true });
  });
}

/** Fetches all views now, so that documents still open once the network is gone. */
export function preloadDocumentViews(): void {
  const loadRenderers = async () => {
    renderers = (await import('qv/utils/renderer-provider')).RendererProvider.sharedInstance();
    // Finding that out starts the graphics driver, which the first document should not have to wait for.
    const { WebGL } = await import('platform/scene/webgl');
    globalThis.requestIdleCallback?.(() => WebGL.isEmulated());
  };
  const loadPictures = async () =>
    (await import('qv/chartkit/view/layers/plot/micro-chart-pictures')).preloadPictures();
  for (const load of [loadRenderers, loadPictures, ...Object.values(DOCUMENT_VIEWS)]) loadPersistently(load);
}

/** Empties the scenes that the last document drew. */
export function clearScenes(): void {
  renderers?.destroy();
}
