import type { NavigationController } from 'qv/ui/navigation-controller';
import type { ViewController } from 'qv/ui/view-controller';

/** The nearest navigation controller above a screen, or null. */
export function getParentNavController(controller: ViewController): NavigationController | null {
  return controller.presentingNavigationController ?? null;
}
