import 'css/base.css';
import { $ } from 'platform/page';
import { ViewController, type ViewControllerOptions } from 'qv/ui/view-controller';
import { onTestFinished } from 'vitest';

export const LIFE_CYCLE = ['view_will_appear', 'view_did_appear', 'view_will_disappear', 'view_did_disappear'];

/** A positioned box in the corner of the page, for the length of one test. */
export function useStage(styles: Record<string, string | number> = {}): JQuery {
  const $stage = $('<div>').css({ position: 'absolute', top: 0, left: 0, width: 400, height: 600, ...styles });
  onTestFinished(() => void $stage.remove());
  return $stage.appendTo(document.body);
}

/** A screen that shows its title in a block of the given height. */
export function plainScreen(title: string, options: ViewControllerOptions = {}, height = 100): ViewController {
  const screen = new ViewController({ title, ...options });
  screen.onCreateView = () => $('<div>').append($('<div>').text(title).height(height));
  return screen;
}

/** Writes each of these page-library events into the log as it is raised, after the prefix. */
export function recordEvents(source: object, names: string[], log: string[] = [], prefix = ''): string[] {
  for (const name of names) $(source).on(name, () => void log.push(prefix + name));
  return log;
}
