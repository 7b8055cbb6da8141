/*
 * Fills the holder with four sections: a carousel with dots and step buttons, a page indicator, a
 * list and a spin view. The carousel and its dots follow each other through events: a change on
 * the dots sets the carousel's index, and a page about to appear moves the dots.
 */
import { actionButtons } from 'dev/sample-screens';
import { section } from 'dev/specimen';
import { $ } from 'platform/page';
import { setProperties } from 'platform/set-properties';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { Carousel } from 'qv/ui/carousel';
import { Icon } from 'qv/ui/icon';
import { List } from 'qv/ui/list';
import { PageIndicator } from 'qv/ui/page-indicator';
import { PageIndicator2 } from 'qv/ui/page-indicator2';
import { SpinView } from 'qv/ui/spin-view';

const GRIP_ROW = `<li style="display: flex; justify-content: space-between; padding: 12px">
  {{>#data.value}}<span class="part-grippy font-icon grippy-icon"></span>
</li>`;

export function show(holder: HTMLElement): void {
  const icons = [Icon.VERTICAL_BARS, Icon.LINE_CHART, Icon.TREND_ARROW_UP].map((type) => new Icon({ type }));
  // The length has to match `icons`, since the renderer below looks up each page by index in that
  // array.
  const carousel = setProperties(new Carousel({ height: 56 }), { length: icons.length });
  carousel.rendererFunction = (index) => icons[index];
  const dots = new PageIndicator2({ length: icons.length, selectable: true, dotGap: 10 });
  dots.on(PropertyChangeEvent.PROPERTY_CHANGE, (_event, { value }) => {
    // The carousel's own event moves the dots too, so an index that it already has is not assigned
    // again.
    if (value !== carousel.index) carousel.index = Number(value);
  });
  carousel.on(Carousel.EVENT_WILL_APPEAR, (_event, index) => dots.goToPageAt(index));
  const steps = actionButtons({ Previous: () => carousel.previous(), Next: () => carousel.next() });
  $(section(holder, 'Carousel')).append(carousel.el, dots.el, steps);

  section(holder, 'Page indicator').append(setProperties(new PageIndicator(), { numPages: 4 }).el);

  const data = ['Region', 'Country', 'City'].map((value) => ({ value }));
  const list = setProperties(new List(), { data, itemTmpl: GRIP_ROW });
  list.$el.css({ margin: 0, padding: 0 }).appendTo(section(holder, 'List'));

  // Chosen once, while the section is built, from the class on the body.
  const theme = document.body.matches('.qv-theme-dark') ? SpinView.THEME_WHITE : SpinView.THEME_LIGHT;
  SpinView.show($(section(holder, 'Spin view')).height(90), 'Loading', SpinView.SIZE_LARGE, theme);
}
