/** The constructor of a base class, in the one form that TypeScript lets a mixin extend. */
// biome-ignore lint/suspicious/noExplicitAny: the compiler insists on `any[]` for the parameters of a mixin's base.
export type MixinBase<Instance = object> = new (...args: any[]) => Instance;
