/** Also what is only the beginning of a number, such as "-" or nothing at all. */
const NUMBER_SO_FAR = /^-?\d*(\.\d*)?$/;

export interface NumericLimits {
  minimum?: number;
  maximum?: number;
}

/** Guards a text field that takes a number: what isn't one is taken back. */
export class NumericValidator {
  constructor(
    field?: HTMLInputElement | null,
    private readonly limits: NumericLimits = {},
  ) {
    if (field) this.guard(field);
  }

  validate(value: string | number | null | undefined): boolean {
    if (value == null || !NUMBER_SO_FAR.test(String(value))) return false;
    const { minimum, maximum } = this.limits;
    return (minimum == null || Number(value) >= minimum) && (maximum == null || Number(value) <= maximum);
  }

  private guard(field: HTMLInputElement): void {
    const fallback = field.value;
    let beforeKey = fallback;
    const raise = (type: string) => field.dispatchEvent(new Event(type, { bubbles: true, cancelable: true }));
    // Listeners have heard of the refused text, so they hear of this one too.
    const restore = (text: string, type: string) => {
      if (this.validate(field.value) || field.value === text) return;
      field.value = text;
      raise('input');
      raise(type);
    };
    field.addEventListener('keydown', () => {
      if (this.validate(field.value)) beforeKey = field.value;
    });
    field.addEventListener('keyup', ({ key }) => {
      restore(beforeKey, 'keyup');
      if (key === 'Enter') raise('change');
    });
    field.addEventListener('blur', () => raise('change'));
    field.addEventListener('change', () => restore(fallback, 'change'));
  }
}
