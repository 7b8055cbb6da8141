const files = import.meta.glob<Record<string, unknown>>(['../ui/**/*.ts', './template-renderer.ts'], { eager: true });

/** Every class that markup can build, by module id. Import it on demand only: it holds all the controls. */
export const controls = new Map(
  Object.entries(files).map(([path, exports]) => [
    path
      .replace(/^\.\.\//, 'qv/')
      .replace(/^\.\//, 'qv/core/')
      .replace(/\.ts$/, ''),
    exports,
  ]),
);
