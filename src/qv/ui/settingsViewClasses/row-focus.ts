import { $ } from 'platform/page';

const FOCUSED = 'state-focus';

/**
 * Marks the first of a form's rows of that selector as focused, and from then on whichever is tapped or takes the
 * keyboard's focus. The function that it returns takes the mark back to the first row if the marked one has been hidden.
 */
export function followFocus($form: JQuery, selector: string, onFocus?: ($row: JQuery) => void): () => void {
  const $rows = $form.find(selector);
  const focus = ($row: JQuery) => {
    $rows.removeClass(FOCUSED);
    $row.addClass(FOCUSED);
    onFocus?.($row);
  };
  $rows.on('tap focusin', ({ currentTarget }) => focus($(currentTarget)));
  focus($rows.first());
  return () => {
    if ($rows.filter(`.${FOCUSED}`).is('.state-collapsed')) focus($rows.first());
  };
}
