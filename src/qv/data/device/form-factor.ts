import { EventSource } from 'qv/events/event-source';
import { PropertyChangeEvent } from 'qv/events/property-change-event';

export type FormFactorName = 'phone' | 'tablet';

/** Phone or tablet, by the window's shorter side. The instance raises "propertyChange" when the answer changes. */
export class FormFactor extends EventSource {
  static readonly PHONE = 'phone';
  static readonly TABLET = 'tablet';
  static readonly BREAKPOINTS = [415] as const;

  private static instance?: FormFactor;
  private static current?: FormFactorName;

  constructor() {
    super();
    if (FormFactor.instance) {
      throw new Error('Error: Singleton instantiation failed: Use FormFactor.getInstance() instead of new.');
    }
  }

  static getInstance(): FormFactor {
    FormFactor.instance ??= new FormFactor();
    return FormFactor.instance;
  }

  static getCurrent(): FormFactorName {
    return FormFactor.current ?? FormFactor.setCurrent();
  }

  /** Looks at the window again. Nothing calls this by itself: whoever watches for resizes does. */
  static setCurrent(): FormFactorName {
    const oldValue = FormFactor.current;
    const value = isPhoneSized(window.innerWidth, window.innerHeight) ? FormFactor.PHONE : FormFactor.TABLET;
    FormFactor.current = value;
    if (oldValue && oldValue !== value) {
      FormFactor.getInstance().trigger(
        PropertyChangeEvent.PROPERTY_CHANGE,
        new PropertyChangeEvent({ oldValue, value }),
      );
    }
    return value;
  }

  /** Judges by the device's screen, whatever the size of the window. */
  static isPhone(): boolean {
    return isPhoneSized(screen.width, screen.height);
  }
}

/** Whether the current form factor is the phone's. */
export function isPhone(): boolean {
  return FormFactor.getCurrent() === FormFactor.PHONE;
}

function isPhoneSized(width: number, height: number): boolean {
  return Math.min(width, height) < FormFactor.BREAKPOINTS[0];
}
