import 'css/slider.css';
import { clamp } from 'es-toolkit';
import { findPart } from 'qv/ui/controlClasses/parts';
import { View, type ViewOptions } from 'qv/ui/view';
import { type Changes, hasChanged } from 'qv/ui/viewClasses/validating-view';
import progressBarTemplate from 'templates/qv/ui/progress-bar.html';

export interface ProgressBarOptions extends ViewOptions {
  /** The name for those who cannot see the bar. */
  label?: string;
  progress?: number;
}

/** Shows how far some work has got, or a running animation when nobody can tell. */
export class ProgressBar extends View {
  private _progress?: number;
  private _indefinite?: boolean;

  constructor(options: ProgressBarOptions = {}) {
    super({ ...options, tmpl: options.tmpl ?? progressBarTemplate });
    this.$el.attr('aria-label', options.label ?? null);
    if (options.progress === undefined) return;
    this.progress = options.progress;
    this.validate();
  }

  /** From 0 to 1. Anything but a finite number makes the bar indefinite, and leaves this as it was. */
  get progress(): number {
    return this._progress ?? 0;
  }

  set progress(progress: number | null | undefined) {
    this.indefinite = !Number.isFinite(progress);
    if (this.indefinite) return;
    this._progress = clamp(Number(progress), 0, 1);
    this.invalidateProperty('progress');
  }

  get indefinite(): boolean {
    return this._indefinite ?? false;
  }

  set indefinite(indefinite: boolean) {
    if (indefinite === this.indefinite) return;
    this._indefinite = indefinite;
    this.invalidateProperty('indefinite');
  }

  override render(changed: Changes = null): void {
    super.render(changed);
    if (!hasChanged(changed, 'progress', 'indefinite')) return;
    const { $el, indefinite } = this;
    const percent = 100 * this.progress;
    findPart($el, 'fill').css('width', `${percent}%`);
    $el.toggleClass('state-indefinite', indefinite).toggleClass('state-progress', !indefinite);
    $el.attr('aria-valuenow', indefinite ? null : Math.round(percent));
  }
}
