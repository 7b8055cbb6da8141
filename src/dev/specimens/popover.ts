/*
 * Opens popovers from buttons and from a tap. The buttons show a navigation stack beside the
 * button, as a modal or centred, while a tap in the tall card shows a short note at the tapped
 * point. Each opening builds a popover of its own, so nothing carries over from the last one.
 */
import { actionButtons, sampleScreen } from 'dev/sample-screens';
import { section } from 'dev/specimen';
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { NavigationController } from 'qv/ui/navigation-controller';
import { Popover } from 'qv/ui/popover';

function note(): Popover {
  const popover = new Popover();
  popover.width = 220;
  popover.content = $('<div class="dev-screen">').text('A popover keeps its arrow on what opened it.');
  return popover;
}

/**
 * An empty object leaves both settings at the popover's defaults, as the centred case does.
 */
function stack(settings: Partial<Pick<Popover, 'modal' | 'showShade'>>): Popover {
  const popover = setProperties(new Popover(), settings);
  popover.content = new NavigationController({ rootViewController: sampleScreen() });
  return popover;
}

export function show(holder: HTMLElement): void {
  $(section(holder, 'With a stack of screens')).append(
    actionButtons({
      Anchored: (button) => stack({ showShade: true }).show(button, Popover.ANCHOR_EDGE_BOTTOM),
      Modal: () => stack({ modal: true }).show(),
      Centred: () => stack({}).show(),
    }),
  );
  $(section(holder, 'Tap anywhere in this card'))
    .height('70vh')
    .on('tap', ({ pageX, pageY }) => note().showAt(pageX, pageY, Popover.ARROW_DIRECTION_ANY));
}
