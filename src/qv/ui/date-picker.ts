import { mapValues } from 'es-toolkit';
import { setProperties } from 'platform/set-properties';
import type { TemplateSource } from 'qv/core/template';
import {
  type DateField,
  type DateFields,
  type DateInput,
  fieldRanges,
  fromFields,
  parseDate,
  toFields,
} from 'qv/ui/controlClasses/date-fields';
import { findPart } from 'qv/ui/controlClasses/parts';
import { PlainControl } from 'qv/ui/controlClasses/plain-control';
import { Stepper } from 'qv/ui/stepper';
import { parseMarkup } from 'qv/ui/viewClasses/elements';
import { register } from 'qv/utils/register';
import datePickerTemplate from 'templates/qv/ui/date-picker.html';

/** The classes that give the labels their widths. */
const LABEL_CLASSES: Record<DateField, string> = {
  year: 'inputYear',
  month: 'inputMonth',
  day: 'inputDay',
  hour: 'inputYear',
  minute: 'inputYear',
  second: 'inputYear',
};

/** A row of steppers that pick one date and time. Each of the user's steps raises "change" on it, with the date. */
export class DatePicker extends PlainControl {
  static readonly YearMonthDateFormat = 1;
  static readonly MonthDayYearDateFormat = 2;
  static readonly MonthDayDateFormat = 4;
  static readonly DayMonthYearDateFormat = 8;
  static readonly HourMinuteDateFormat = 32;
  static readonly HourMinuteSecondDateFormat = 64;

  static readonly ShortDateStyle = 32;
  static readonly MediumDateStyle = 33;
  static readonly LongDateStyle = 35;

  static readonly MONTH_ARRAY_SHORT = '1 2 3 4 5 6 7 8 9 10 11 12'.split(' ');
  static readonly MONTH_ARRAY_MEDIUM = 'Jan Feb Mar Apr May June July Aug Sept Oct Nov Dec'.split(' ');
  static readonly MONTH_ARRAY_LONG =
    'January February March April May June July August September October November December'.split(' ');

  private readonly steppers = mapValues(LABEL_CLASSES, (labelClass) => this.makeStepper(labelClass));
  private settings = defaultSettings();
  private _tmpl?: TemplateSource;

  constructor(
    id?: string,
    classes?: string,
    tmpl?: TemplateSource,
    _unused1?: unknown,
    _unused2?: unknown,
    minDate?: DateInput,
    maxDate?: DateInput,
  ) {
    super(parseMarkup(datePickerTemplate({})));
    this.id = id;
    this.classes = classes;
    this._tmpl = tmpl;
    this.steppers.month.labelFunction = (month) => monthLabels(this.dateStyle)[month];
    setProperties(this.settings, { minDate: parseDate(minDate), maxDate: parseDate(maxDate) });
    this.build();
  }

  /** Assigning starts afresh: a new element, the default format and style, no limits and the current time. */
  get tmpl(): TemplateSource | undefined {
    return this._tmpl;
  }

  set tmpl(tmpl: TemplateSource | undefined) {
    this._tmpl = tmpl;
    this.$el.children().detach();
    this.replaceElement(parseMarkup(datePickerTemplate({})));
    this.settings = defaultSettings();
    this.build();
  }

  /** The picked date, in whole seconds. Assigning raises no event, and holds the day within the limits. */
  get date(): Date {
    return fromFields(this.picked);
  }

  set date(input: DateInput) {
    if (!input) throw 'Specified date is invalid';
    const date = parseDate(input);
    if (!date) throw new Error('InvalidParameterError: DatePicker date property is invalid');
    this.settings.date = date;
    this.show(toFields(date), 'day');
  }

  /** One of the date formats, one of the time formats, or the sum of two. */
  get dateFormat(): number {
    return this.settings.dateFormat;
  }

  set dateFormat(format: number | string) {
    setProperties(this.settings, { date: this.date, dateFormat: Number(format) });
    this.build();
  }

  /** How months are labelled. */
  get dateStyle(): number {
    return this.settings.dateStyle;
  }

  set dateStyle(style: number | string) {
    setProperties(this.settings, { date: this.date, dateStyle: Number(style) });
    this.build();
  }

  /** A new limit takes the steppers back to the date that was last assigned. */
  get minDate(): Date | null {
    return this.settings.minDate;
  }

  set minDate(input: DateInput) {
    this.setLimit('minDate', parseDate(input));
  }

  get maxDate(): Date | null {
    return this.settings.maxDate;
  }

  set maxDate(input: DateInput) {
    this.setLimit('maxDate', parseDate(input));
  }

  hasMinDate(): boolean {
    return this.minDate !== null;
  }

  hasMaxDate(): boolean {
    return this.maxDate !== null;
  }

  private get picked(): DateFields {
    return mapValues(this.steppers, ({ currentValue }) => currentValue ?? 0);
  }

  private makeStepper(labelClass: string): Stepper {
    const stepper = new Stepper();
    findPart(stepper.$el, 'stepper-content').addClass(labelClass);
    stepper.$el.on(Stepper.EVENT_STEP_CHANGE, () => {
      this.show(this.picked, 'second');
      this.trigger('change', this.date);
    });
    return stepper;
  }

  private setLimit(name: 'minDate' | 'maxDate', limit: Date | null): void {
    this.settings[name] = limit;
    this.show(limit ? toFields(this.settings.date) : this.picked, 'day');
  }

  private build(): void {
    this.show(toFields(this.settings.date), 'day');
    this.$el.children().detach();
    this.$el.append(shownFields(this.dateFormat).map((field) => this.steppers[field].$el));
  }

  /** Sets every stepper, shown or not. The limits apply down to the field named `finest`. */
  private show(fields: DateFields, finest: DateField): void {
    for (const { field, min, max, value } of fieldRanges(fields, this.minDate, this.maxDate, finest)) {
      setProperties(this.steppers[field], { minValue: min, maxValue: max, currentValue: value });
    }
  }
}

interface Settings {
  /** The date that was last assigned, as opposed to the one picked since. */
  date: Date;
  dateFormat: number;
  dateStyle: number;
  minDate: Date | null;
  maxDate: Date | null;
}

function defaultSettings(): Settings {
  const { MonthDayYearDateFormat: dateFormat, LongDateStyle: dateStyle } = DatePicker;
  return { date: new Date(), dateFormat, dateStyle, minDate: null, maxDate: null };
}

/** Of each group, the first format whose bit is set counts. */
const FORMAT_GROUPS: [bit: number, fields: DateField[]][][] = [
  [
    [DatePicker.YearMonthDateFormat, ['year', 'month']],
    [DatePicker.MonthDayYearDateFormat, ['month', 'day', 'year']],
    [DatePicker.MonthDayDateFormat, ['month', 'day']],
    [DatePicker.DayMonthYearDateFormat, ['day', 'month', 'year']],
  ],
  [
    [DatePicker.HourMinuteSecondDateFormat, ['hour', 'minute', 'second']],
    [DatePicker.HourMinuteDateFormat, ['hour', 'minute']],
  ],
];

function shownFields(format: number): DateField[] {
  return FORMAT_GROUPS.flatMap((group) => group.find(([bit]) => format & bit)?.[1] ?? []);
}

function monthLabels(style: number): string[] {
  if (style === DatePicker.ShortDateStyle) return DatePicker.MONTH_ARRAY_SHORT;
  return style === DatePicker.MediumDateStyle ? DatePicker.MONTH_ARRAY_MEDIUM : DatePicker.MONTH_ARRAY_LONG;
}

register('qv.ui.DatePicker', DatePicker);
