import { joinPath } from 'qv/data/settings/model-path';
import type { SettingsSpecifier } from 'qv/data/settings/settings-specifier';
import type { ViewController } from 'qv/ui/view-controller';
import type { ElementSource } from 'qv/ui/viewClasses/elements';

/** A choice's title. In a multiple choice, a record gets an arrow that opens its screen. */
export type ChoiceTitle = string | { title: string; childViewController?: ViewController };

/** A group or an item of a `SettingsViewController`. Each type reads the fields that concern it. */
export interface Specifier extends SettingsSpecifier {
  /** Takes precedence over `className`. */
  classes?: string;
  readonly?: boolean;
  /** A read-only row still takes taps. */
  selectable?: boolean;

  // Groups
  items?: Specifier[];
  footerText?: string;
  /** The body of a "groupView". */
  el?: ElementSource;
  /** Written by the screen. */
  holderId?: string;

  // Fields, sliders and dates
  placeholder?: string;
  maxlength?: number;
  prefix?: string;
  suffix?: string;
  min?: number;
  max?: number;
  step?: number;
  /** Puts a number field beside a slider. */
  fieldInput?: boolean;
  /** A date for a "date" item; the model path of one for a "datePicker". */
  minDate?: Date | string;
  maxDate?: Date | string;
  dateFormat?: number;
  dateStyle?: number;

  // Choices
  titles?: readonly ChoiceTitle[];
  values?: readonly unknown[];
  /** Titles by their values, in place of the two lists. */
  options?: Record<string, ChoiceTitle>;
  /** The choices are on a screen of their own. */
  drill?: boolean;
  classNames?: readonly string[];

  // Rows with an inner button
  innerLabel?: string;
  detailLabel?: string;
  buttonLabel?: string;
  buttonClassName?: string;

  // Child rows
  leftAccessoryView?: string;
  /** Describes the child screen. */
  groups?: Specifier[];
  /** The child screen itself, the id of its module, or a function that makes it. */
  viewController?: ViewController | string | ((...args: never[]) => ViewController);
  args?: unknown[];
  modalTransitionStyle?: string;
  modalPresentationStyle?: string;
}

export function rowClasses({ classes, className, readonly, selectable }: Specifier): string {
  const locked = selectable ? 'read-only' : 'state-disabled read-only';
  return `${classes ?? className ?? ''} ${readonly ? locked : ''}`.trim();
}

/** The items that have a key, by their full paths. Those of child screens are found below their row's key. */
export function indexSpecifiers(groups: readonly Specifier[], prefix = '', index = new Map<string, Specifier>()) {
  for (const group of groups) {
    for (const item of group.items ?? []) {
      const path = joinPath(prefix, group.key, item.key);
      if (item.key) index.set(path, item);
      if (item.groups) indexSpecifiers(item.groups, path, index);
    }
  }
  return index;
}
