/** A member of any value. A missing value has none; texts and numbers have those of their kind, such as a length. */
export function memberOf(value: unknown, name: string): unknown {
  return (value as Record<string, unknown> | null | undefined)?.[name];
}
