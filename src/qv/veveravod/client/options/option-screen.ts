import 'css/options/option-screens.css';
import { ViewController } from 'qv/ui/view-controller';
import type { View2 } from 'qv/ui/view2';

/** A screen made of property-driven views, which it lays out and which go with its element. */
export class OptionScreen extends ViewController {
  private readonly parts: View2[] = [];

  override layout(): void {
    super.layout();
    for (const part of this.parts) part.layout();
  }

  override onDestroyView(): void {
    for (const part of this.parts.splice(0).reverse()) part.destroy();
    super.onDestroyView();
  }

  protected own<Part extends View2>(part: Part): Part {
    this.parts.push(part);
    return part;
  }

  protected push(screen: ViewController): void {
    this.presentingNavigationController?.pushViewController(screen);
  }
}
