/** Throws a text that names the first of these options that is missing. */
export function requireOptions<Options extends object>(options: Options, ...names: (keyof Options & string)[]): void {
  const missing = names.find((name) => !options[name]);
  if (missing) throw `Missing option: ${missing}`;
}
