import { $ } from 'platform/page';
import { NavigationController } from 'qv/ui/navigation-controller';
import { ViewController } from 'qv/ui/view-controller';
import { useStage } from 'support/screens';
import { onTestFinished, vi } from 'vitest';

/** Shows a screen under a navigation bar, for the length of one test. */
export function showScreen(screen: ViewController): NavigationController {
  const stack = new NavigationController({ rootViewController: new ViewController() });
  useStage().append(stack.$el);
  stack.pushViewController(screen, null);
  stack.requestLayout();
  onTestFinished(() => stack.destroy());
  return stack;
}

/** Taps the rows or buttons that read so, one after the other, each as soon as it shows. */
export async function tapText(...texts: string[]): Promise<void> {
  for (const text of texts) {
    const find = () => $('.title, button').filter((_, el) => el.checkVisibility() && el.textContent.trim() === text);
    await vi.waitUntil(() => find().length > 0, 10_000);
    find().last().trigger('tap');
  }
}

/** Presses keys of the numeric keypad: digits, or "delete", "abs", "decimal" and "enter". */
export function pressKeys(...keys: (string | number)[]): void {
  for (const key of keys) $(`.keypad [data-value="${key}"]`).trigger('tap');
}

/** The texts of what matches and can be seen, from the top, with their white space collapsed. */
export function textsOf(selector: string): string[] {
  return [...document.querySelectorAll<HTMLElement>(selector)]
    .filter((el) => el.checkVisibility({ visibilityProperty: true }))
    .sort((a, b) => a.getBoundingClientRect().y - b.getBoundingClientRect().y)
    .map((el) => el.textContent.trim().replace(/\s+/g, ' '));
}
