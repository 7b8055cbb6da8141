import 'css/button.css';
import 'css/settings.css';
import { parseMarkup } from 'qv/ui/viewClasses/elements';
import barTemplate from 'templates/qv/ui/allNoneTabBar.html';

export interface AllNoneLabels {
  allLabel?: string;
  noneLabel?: string;
}

/** The bar below a list whose two buttons select all of it and none of it. */
export function createAllNoneBar(labels: Required<AllNoneLabels>, onAll: () => void, onNone: () => void): JQuery {
  return parseMarkup(barTemplate(labels)).on('tap', '.qv-all-button', onAll).on('tap', '.qv-none-button', onNone);
}
