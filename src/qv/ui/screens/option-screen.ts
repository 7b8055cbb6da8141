import { ViewController } from 'qv/ui/view-controller';

interface ScreenPart {
  layout(): void;
  destroy(): void;
}

/** A screen made of views, which it lays out and which go with its element. */
export class OptionScreen extends ViewController {
  private readonly parts: ScreenPart[] = [];

  override layout(): void {
    super.layout();
    for (const part of this.parts) part.layout();
  }

  override onDestroyView(): void {
    for (const part of this.parts.splice(0).reverse()) part.destroy();
    super.onDestroyView();
  }

  protected own<Part extends ScreenPart>(part: Part): Part {
    this.parts.push(part);
    return part;
  }

  protected push(screen: ViewController): void {
    this.presentingNavigationController?.pushViewController(screen);
  }
}
