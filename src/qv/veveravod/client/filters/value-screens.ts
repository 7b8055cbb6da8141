/*
 * Opens the screen on which a field's condition is edited, and passes the result to a callback.
 * The field's format decides both whether there is a screen at all and, by its data type, which
 * class it is. All the classes take the same options and report through ConditionEditor.APPLY, so
 * editCondition handles them alike.
 */
import { DataType } from 'qv/data/data-type';
import type { SubsetFilter } from 'qv/data/filters/subset-filter';
import type { ViewController } from 'qv/ui/view-controller';
import { ConditionEditor, type ValueScreenOptions } from 'qv/veveravod/client/filters/condition-editor';
import { FiltersDateViewController } from 'qv/veveravod/client/filters/filters-date-view-controller';
import { FiltersMultiSelectViewController } from 'qv/veveravod/client/filters/filters-multi-select-view-controller';
import { FiltersNumericViewController } from 'qv/veveravod/client/filters/filters-numeric-view-controller';

const NUMERIC_TYPES: unknown[] = [DataType.PERCENTAGE, DataType.CURRENCY, DataType.NUMBER, DataType.NUMERIC];

/**
 * Returns the class, not an instance. Whatever is neither numeric nor a date, an unknown type
 * included, gets the list of distinct values.
 */
function screenFor(dataType: unknown): new (options: ValueScreenOptions) => ViewController {
  if (NUMERIC_TYPES.includes(dataType)) return FiltersNumericViewController;
  return dataType === DataType.DATE ? FiltersDateViewController : FiltersMultiSelectViewController;
}

/** Pushes the value screen that suits the field's data type. A field that the document doesn't describe has none. */
export function editCondition(
  opener: ViewController,
  { delegate, field }: ValueScreenOptions,
  onApply: (condition: SubsetFilter) => void,
): void {
  // A field's id goes before its fieldId when it has both.
  const format = delegate.fieldFormatsById[field.id ?? field.fieldId ?? ''];
  if (!format) return;
  const screen = new (screenFor(format.dataType))({ delegate, field });
  // Bound before the push, so the listener is there as soon as the user can apply. The callback
  // gets the condition without the event.
  screen.on(ConditionEditor.APPLY, (_event, condition) => onApply(condition));
  opener.presentingNavigationController?.pushViewController(screen);
}
