import { native } from 'platform/native';
import { UidUtil } from 'qv/utils/uid-util';

interface BackHandler {
  id: string;
  callback: () => void;
}

/** The handlers of the device's back button. A press runs the newest one; with none left it closes the app. */
export class BackButtonController2 {
  private static instance?: BackButtonController2;

  /** True from a pop that ran a handler until a caller clears it: tells that handler's work apart from a user's tap. */
  popOn = false;

  private readonly handlers: BackHandler[] = [];
  /** The ids of the handlers that were pushed when a document opened, newest last. */
  private readonly documentMarks: string[] = [];

  constructor() {
    if (BackButtonController2.instance) {
      throw new Error('Instantiation failed: Use BackButtonController2.sharedInstence() instead of new.');
    }
    BackButtonController2.instance = this;
  }

  static sharedInstence(): BackButtonController2 {
    return BackButtonController2.instance ?? new BackButtonController2();
  }

  /** Answers the handler's id. Something new is covering the screen, so an on-screen keyboard is closed. */
  push(callback: () => void): string {
    const id = UidUtil.generateUID();
    this.handlers.push({ id, callback });
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    return id;
  }

  /** Pushes a handler that `popToDocument` can unwind to. */
  pushDocument(callback: () => void): string {
    const id = this.push(callback);
    this.documentMarks.push(id);
    return id;
  }

  /** Drops the handlers above the newest document mark and, with `run`, pops the marked one. */
  popToDocument(run = true): void {
    const mark = run ? this.documentMarks.pop() : this.documentMarks.at(-1);
    if (mark !== undefined) this.handlers.length = this.indexOf(mark) + 1;
    if (run) this.pop();
  }

  removeByID(id: string | null | undefined, alsoAbove = false): void {
    const index = this.indexOf(id);
    if (index >= 0) this.handlers.splice(index, alsoAbove ? this.handlers.length : 1);
  }

  /** Removes the newest handler and, with `run`, calls it. */
  pop(run = true): void {
    const handler = this.handlers.pop();
    this.popOn = run && handler !== undefined;
    if (!run) return;
    if (handler) handler.callback();
    else native.bridge?.exitApp?.();
  }

  private indexOf(id: string | null | undefined): number {
    return this.handlers.findLastIndex((handler) => handler.id === id);
  }
}
