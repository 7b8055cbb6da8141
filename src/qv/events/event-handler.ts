/** One registration with an `EventSource`. */
export interface EventHandler {
  type: string;
  callback: (...args: never) => unknown;
  /** The receiver of the call. */
  context: unknown;
  data: unknown;
  /** Only tells registrations apart when they are removed; it does not change the order of calls. */
  useCapture: boolean;
  priority: number;
}
