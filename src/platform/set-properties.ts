/** Sets several properties of an object, and answers it. Unlike `Object.assign`, it checks their names and types. */
export function setProperties<T extends object>(target: T, ...properties: (Partial<NoInfer<T>> | undefined)[]): T {
  return Object.assign(target, ...properties);
}
