/**
 * The module that holds a class: "qv.ui.NavigationBar" lives in `qv/ui/navigation-bar`. A name with a "/" is a module
 * id already.
 */
export function toModuleId(className: string): string {
  if (className.includes('/')) return className;
  const segments = className.split('.');
  const name = segments.pop() ?? '';
  const words = name.match(/[A-Z][^A-Z]*/g);
  return [...segments, words ? words.join('-').toLowerCase() : name].join('/');
}
