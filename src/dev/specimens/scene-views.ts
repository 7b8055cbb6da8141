/*
 * Draws labels in two standalone Pixi canvases, one for text fitting and one for anchors, borders
 * and animation. `canvasIn` makes the view and puts it in a card, and `addLabel` fills it with
 * labels that share the view's renderer. One label moves from side to side when it is tapped.
 */
import { section, tokenColor } from 'dev/specimen';
import { Alignment } from 'qv/layout/alignment';
import { PixiLabel } from 'qv/ui/pixi-label';
import { PixiView } from 'qv/ui/pixi-view';

const TEXT = 'Revenue in the northern regions grew for the sixth quarter running, led by outdoor equipment';

/** A standalone view as wide as its card. */
function canvasIn(holder: HTMLElement, title: string, height: number): PixiView {
  const view = new PixiView();
  view.standalone = true;
  view.width = '100%';
  view.height = height;
  view.$el?.appendTo(section(holder, title));
  // The width is a percentage of the card, so a resized window calls for a new layout.
  window.addEventListener('resize', () => view.invalidateLayout());
  return view;
}

function addLabel(parent: PixiView, settings: Partial<PixiLabel>): PixiLabel {
  const label = new PixiLabel({ renderer: parent.renderer });
  label.fontStyle.color = tokenColor('--color-text');
  label.backgroundColor = tokenColor('--color-accent-soft');
  // The settings are assigned after the default colours, so they can override them, and before the
  // label joins its parent.
  parent.addChild(Object.assign(label, settings));
  return label;
}

export function show(holder: HTMLElement): void {
  const centred = { hAlign: Alignment.CENTER, vAlign: Alignment.MIDDLE };

  const labels = canvasIn(holder, 'Labels: truncated, wrapped, sized to fit', 190);
  addLabel(labels, { label: TEXT, width: '60%', height: 28, indent: 8, truncate: true, vAlign: Alignment.MIDDLE });
  addLabel(labels, { label: TEXT, y: 40, width: '60%', height: 38, indent: 8, wordWrap: true });
  addLabel(labels, { label: '$4,218,930', y: 90, width: '60%', height: 100, autoSize: true, ...centred });

  const boxes = canvasIn(holder, 'Anchors, borders and animation', 140);
  addLabel(boxes, { label: 'Stretched', left: 1, right: 3, top: 1, height: 40, border: '1px #0380c2', ...centred });
  addLabel(boxes, { label: '40%, bottom right', right: 0, bottom: 0, width: '40%', height: 40, ...centred });
  const mover = addLabel(boxes, { label: 'Tap me', x: 0, y: 52, width: 90, height: 40, ...centred });
  // An x of 0 sends the label to the right edge, and any other x sends it back to 0. In a canvas
  // 400 wide, a label of 90 goes to 310. Both widths are read at each tap, so the target follows a
  // resized canvas.
  const move = () => mover.animate({ x: mover.x ? 0 : boxes.pixelWidth - mover.pixelWidth, duration: 600 });
  // This mode makes Pixi hit-test the label and send it the pointer events that the handlers below
  // wait for.
  mover.displayObject.eventMode = 'static';
  mover.displayObject.cursor = 'pointer';
  mover.displayObject.on('click', move).on('tap', move);
}
