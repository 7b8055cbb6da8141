export const LayoutEvent = {
  /** A view's layout became invalid. */
  LAYOUT_INVALIDATED: 'layoutInvaildated',
  /** A layout's parameters changed. */
  LAYOUT_CHANGE: 'layoutChange',
} as const;
