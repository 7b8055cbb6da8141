import type { PointerInput } from 'platform/pointer';

type PageLibraryEvent = { pageX?: number; pageY?: number; originalEvent?: PointerInput };

function pageCoordinate(event: PageLibraryEvent, name: 'pageX' | 'pageY'): number {
  const input = event.originalEvent;
  return event[name] ?? input?.touches?.[0]?.[name] ?? input?.changedTouches?.[0]?.[name] ?? -1;
}

/** The page coordinates of a mouse or touch event of the page library; −1 when it has none. */
export const PointerEventUtil = {
  getPageX: (event: PageLibraryEvent): number => pageCoordinate(event, 'pageX'),
  getPageY: (event: PageLibraryEvent): number => pageCoordinate(event, 'pageY'),
};
