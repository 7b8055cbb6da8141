import type { LabelProperties } from 'qv/chartkit/model/properties/label-properties';
import { ChartEventSource } from 'qv/chartkit/view/events/chart-event-source';
import { LabelPropertiesEvents } from 'qv/chartkit/view/events/label-properties-events';
import type { StyleManager } from 'qv/styles/style-manager';
import type { Optional } from 'qv/utils/optional';

const DARK_SKIN_CLASS = 'qv-theme-dark';

/**
 * Base of the settings objects of a chart. Their colours and fonts are not stored, but read from the chart style sheet
 * on every access. A setter that raises an event does so even when the value stays the same.
 */
export abstract class StyledProperties extends ChartEventSource {
  private ownSelector: string | null;
  private manager: StyleManager | null = null;

  constructor({ selector }: { selector?: string } = {}) {
    super();
    this.ownSelector = selector ?? null;
  }

  get selector(): string | null {
    return this.ownSelector;
  }

  set selector(selector: Optional<string>) {
    if (selector == null) return;
    this.ownSelector = selector;
    this.onSelectorSet();
  }

  get styleManager(): StyleManager | null {
    return this.manager;
  }

  set styleManager(manager: Optional<StyleManager>) {
    if (!manager) return;
    this.manager = manager;
    this.onStyleManagerSet();
  }

  protected onSelectorSet(): void {}

  protected onStyleManagerSet(): void {}

  /** A property of the rule for the own selector and `suffix`. In the dark skin, that skin's rule comes first. */
  protected readStyle(suffix: string, property: string): string | undefined {
    if (!this.manager || !this.ownSelector) return undefined;
    const selector = this.ownSelector + suffix;
    const isDark = document.body.classList.contains(DARK_SKIN_CLASS);
    const inDarkSkin = isDark ? this.manager.getValue(`.${DARK_SKIN_CLASS} ${selector}`, property) : undefined;
    return inDarkSkin ?? this.manager.getValue(selector, property);
  }

  protected readColor(suffix: string, fallback: string): string {
    return this.readStyle(suffix, 'background-color') ?? fallback;
  }
}

/** The settings of something that has texts: an axis or a series. */
export abstract class LabelledProperties extends StyledProperties {
  private label: LabelProperties | null = null;

  get labelProperties(): LabelProperties | null {
    return this.label;
  }

  /** A label that is shared reports its changes through its last holder only, so that they arrive once. */
  set labelProperties(label: Optional<LabelProperties>) {
    if (!label) return;
    this.label = label;
    label.off(LabelPropertiesEvents.APPEARANCE_UPDATED);
    this.relay(label, LabelPropertiesEvents.APPEARANCE_UPDATED);
  }
}
