/** A call that is kept for later, and can be made more than once. */
export class FunctionCall<Result = unknown> {
  constructor(
    public method: (...args: never[]) => Result,
    public args: readonly unknown[] = [],
    public thisObject?: unknown,
  ) {}

  run(): Result {
    return Reflect.apply(this.method, this.thisObject, this.args);
  }
}
