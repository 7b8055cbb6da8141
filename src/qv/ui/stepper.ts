import 'css/stepper.css';
import 'platform/repeating-press';
import type { TemplateSource } from 'qv/core/template';
import { onActivationKey } from 'qv/ui/controlClasses/keys';
import { findPart } from 'qv/ui/controlClasses/parts';
import { PlainControl } from 'qv/ui/controlClasses/plain-control';
import { parseMarkup } from 'qv/ui/viewClasses/elements';
import { register } from 'qv/utils/register';
import stepperTemplate from 'templates/qv/ui/stepper.html';

/** Steps through a range of numbers, wrapping at its ends. Its events are raised on its element, with the value. */
export class Stepper extends PlainControl {
  static readonly EVENT_STEP_UP = 'stepUp';
  static readonly EVENT_STEP_DOWN = 'stepDown';
  static readonly EVENT_STEP_CHANGE = 'change';

  /** Takes effect with the next step. */
  stepSize = 1;
  /** The text for a value, in place of the number itself. */
  labelFunction?: (value: number) => string;

  private _minValue?: number;
  private _maxValue = Number.MAX_VALUE;
  private _currentValue?: number;
  private _tmpl?: TemplateSource;
  /** The number of steps above the minimum. */
  private index = 0;

  constructor(id?: string, classes?: string, tmpl?: TemplateSource) {
    super(parseMarkup(stepperTemplate({})));
    this.id = id;
    this.classes = classes;
    this._tmpl = tmpl;
    this.bindButtons();
  }

  /** Assigning builds the element anew. */
  get tmpl(): TemplateSource | undefined {
    return this._tmpl;
  }

  set tmpl(tmpl: TemplateSource | undefined) {
    this._tmpl = tmpl;
    this.replaceElement(parseMarkup(stepperTemplate({})));
    this.bindButtons();
    this.moveTo(this.index);
  }

  /** Until there is a minimum, there is no value. */
  get minValue(): number | undefined {
    return this._minValue;
  }

  set minValue(minValue: number) {
    this._minValue = minValue;
    this.moveTo(this.index);
  }

  get maxValue(): number {
    return this._maxValue;
  }

  set maxValue(maxValue: number) {
    this._maxValue = maxValue;
    this.moveTo(this.index);
  }

  /** A value above the maximum counts on from the minimum. */
  get currentValue(): number | undefined {
    return this._currentValue;
  }

  set currentValue(value: number) {
    this.moveTo((value - (this._minValue ?? value)) / this.stepSize);
  }

  private get stepCount(): number {
    return Math.max(0, Math.floor((this._maxValue - (this._minValue ?? 0)) / this.stepSize));
  }

  private bindButtons(): void {
    const bind = (partId: string, step: () => void) =>
      findPart(this.$el, partId).repeatingPress().on('press', step).on('keydown', onActivationKey(step));
    bind('step-up-button', () => this.step(this.index + 1, Stepper.EVENT_STEP_UP));
    bind('step-down-button', () => {
      // An open range has no last step to wrap to.
      const last = this._maxValue === Number.MAX_VALUE ? 0 : this.stepCount;
      this.step(this.index === 0 ? last : this.index - 1, Stepper.EVENT_STEP_DOWN);
    });
  }

  private step(index: number, type: string): void {
    this.moveTo(index);
    this.$el.triggerHandler(type, [this._currentValue]);
    this.$el.triggerHandler(Stepper.EVENT_STEP_CHANGE, [this._currentValue]);
  }

  private moveTo(index: number): void {
    this.index = index % (this.stepCount + 1);
    if (this._minValue === undefined) return;
    const value = this._minValue + this.index * this.stepSize;
    this._currentValue = value;
    findPart(this.$el, 'stepper-content').text(this.labelFunction?.(value) ?? value);
  }
}

register('qv.ui.Stepper', Stepper);
