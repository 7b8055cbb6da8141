/** What a pointer did on a chart. */
export enum Gesture {
  TouchDown,
  TouchUp,
  Tap,
  Drag,
  Swipe,
}
