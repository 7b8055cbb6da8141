/*
 * Picks one of three value screens from a parameter's type and data type and stands in front of
 * it. The screen is built once, in the constructor, and its element serves as this controller's
 * own view. Layout and destruction go to the base class first and then to the screen.
 */
import 'css/options/parameters.css';
import type { ParameterRecord } from 'platform/engine-protocol/document';
import { DataType } from 'qv/data/data-type';
import { ParameterType } from 'qv/data/parameters/parameter-type';
import { ParameterDateViewController } from 'qv/ui/parameters/parameter-date-view-controller';
import { ParameterDiscreteViewController } from 'qv/ui/parameters/parameter-discrete-view-controller';
import { ParameterNumericViewController } from 'qv/ui/parameters/parameter-numeric-view-controller';
import { ViewController } from 'qv/ui/view-controller';

export interface ParameterOptions {
  parameter?: ParameterRecord;
  parentViewController?: ViewController;
}

/**
 * Types other than the single range value get the discrete screen, even one for which `canEdit` is
 * false.
 */
function screenFor({ type, dataType }: ParameterRecord) {
  if (type !== ParameterType.SINGLE_RANGE_VALUE) return ParameterDiscreteViewController;
  return dataType === DataType.DATE ? ParameterDateViewController : ParameterNumericViewController;
}

/** Shows the value screen that suits a parameter. Each of them writes every change into `currentValues` at once. */
export class ParameterViewController extends ViewController {
  private readonly screen: ViewController;

  constructor({ parameter, parentViewController }: ParameterOptions) {
    // Has to come before `super`, whose argument already reads the parameter's name.
    if (!parameter) throw 'No parameter provided in constructor';
    super({ title: parameter.name, parentViewController });
    this.screen = new (screenFor(parameter))({ parameter });
    this.childViewControllers = [this.screen];
  }

  /** False for a type that this app does not know. */
  static canEdit({ type }: ParameterRecord): boolean {
    // Looks among the own keys of `ParameterType`, so an inherited name such as `toString` does
    // not count.
    return Object.hasOwn(ParameterType, type);
  }

  override onCreateView(): JQuery {
    return this.screen.$el;
  }

  override layout(): void {
    super.layout();
    this.screen.layout();
  }

  override destroy(): void {
    super.destroy();
    this.screen.destroy();
  }
}
