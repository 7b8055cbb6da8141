import { ObjectUtil } from 'qv/utils/object-util';

export interface VeveravodEventOptions {
  category?: string;
  action?: string;
  label?: string;
  value?: number | string;
  field?: unknown;
}

/** Something that the user did, for usage tracking. */
export class VeveravodEvent {
  static readonly SEND = 'send';
  static readonly EVENT = 'event';

  declare category?: string;
  declare action?: string;
  declare label?: string;
  declare value?: number | string;
  declare field?: unknown;
  readonly _classType = 'VeveravodEvent';
  readonly _timestamp = Date.now();

  constructor(options?: VeveravodEventOptions) {
    ObjectUtil.apply(options, this, ['category', 'action', 'label', 'value', 'field']);
  }

  /** The collector's positional arguments: a value needs a label before it, if only an empty one. */
  toArray(): (string | undefined)[] {
    const { category, action, label, value } = this;
    if (value !== undefined) return [category, action, label ?? '', String(value)];
    return label ? [category, action, label] : [category, action];
  }
}
