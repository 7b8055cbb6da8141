import { EventSource } from 'qv/events/event-source';
import { BindingUtil } from 'qv/utils/binding-util';

const PARTS = ['matrix', 'translate', 'translateX', 'translateY', 'rotate', 'scale'] as const;

/** A CSS transform. Each part holds the text between that function's parentheses. */
export class Transform extends EventSource {
  matrix?: string;
  declare translate?: string;
  translateX?: string;
  translateY?: string;
  rotate?: string;
  scale?: string;

  static {
    BindingUtil.setup(Transform, ['translate'], true);
  }

  /** One style entry per vendor prefix. */
  toStyles(prefixes: readonly string[] | null = ['']): Record<string, string> {
    const value = PARTS.map((part) => (this[part] ? `${part}(${this[part]}) ` : '')).join('');
    return Object.fromEntries((prefixes ?? []).map((prefix) => [`${prefix}transform`, value]));
  }
}
