import type { MixinBase } from 'qv/core/mixin-base';

/** The kinds of setting that a form's description can name. */
export const SpecifierType = {
  TYPE_GROUP: 'group',
  TYPE_GROUP_VIEW: 'groupView',
  TYPE_BUTTON: 'button',
  TYPE_BUTTON_BAR: 'buttonBar',
  TYPE_INNER_BUTTON: 'innerButton',
  TYPE_RADIO: 'radio',
  TYPE_MULTI: 'multi',
  TYPE_CHECKBOX: 'checkbox',
  TYPE_DATE: 'date',
  TYPE_NUMBER: 'number',
  TYPE_TEXT: 'text',
  TYPE_EMAIL: 'email',
  TYPE_URL: 'url',
  TYPE_PHONE: 'phone',
  TYPE_PASSWORD: 'password',
  TYPE_TEXTAREA: 'textarea',
  TYPE_TITLE: 'title',
  TYPE_RANGE: 'range',
  TYPE_DATE_PICKER: 'datePicker',
  TYPE_CHILD: 'child',
} as const;

export type SpecifierType = (typeof SpecifierType)[keyof typeof SpecifierType];

/** A base for a settings screen, whose class carries the types as constants of its own. */
export function withSpecifierTypes<Base extends MixinBase>(base: Base): Base & typeof SpecifierType {
  return Object.assign(class extends base {}, SpecifierType);
}
