import { ViewType } from 'qv/data/view-type';

/** The view types that this app opens, in the order in which it lists them. */
export const SupportedViewTypes: readonly ViewType[] = [
  ViewType.ROVEN,
  ViewType.DORVAN,
  ViewType.STRAVEL,
  ViewType.GRAVO,
  ViewType.KIRVO,
];

/** Whether this app opens documents of the type. */
export function isSupportedViewType(type: unknown): type is ViewType {
  return SupportedViewTypes.some((supported) => supported === type);
}
