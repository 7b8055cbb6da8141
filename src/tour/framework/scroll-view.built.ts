import { ArrayList } from 'qv/collections/array-list';
import { EventDispatcher } from 'qv/events/event-dispatcher';
import { ScrollView } from 'qv/ui/scroll-view';
import { Scroller } from 'qv/ui/scroller';
import { ArrayUtil } from 'tour/framework/array-util';
import { Event, EventSource } from 'tour/framework/event-source';
import { FocusManager } from 'tour/framework/focus-manager';
import { ObjectUtil } from 'tour/framework/object-util';
import { View } from 'tour/framework/view';
import { View2 } from 'tour/framework/view2';

/** The framework that the tour page runs on: the app's modules, then the variants that are laid over them. */
export const framework = {
  ArrayList,
  EventDispatcher,
  Scroller,
  ScrollView,
  ArrayUtil,
  Event,
  EventSource,
  FocusManager,
  ObjectUtil,
  View,
  View2,
};

/**
 * Fetches the rest, for a page that gives a view scene-graph content. The tour itself draws on a plain canvas and
 * never asks, which spares it a library that is larger than the whole page.
 */
export async function loadSceneGraph() {
  return (await import('tour/framework/scene-graph')).sceneGraph;
}
