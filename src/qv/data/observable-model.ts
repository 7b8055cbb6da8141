import { isEqual, isPlainObject } from 'es-toolkit';
import { setProperties } from 'platform/set-properties';
import { ensureRecord, type ModelRecord, readPath, splitPath } from 'qv/data/settings/model-path';
import { EventSource } from 'qv/events/event-source';
import { PropertyChangeEvent } from 'qv/events/property-change-event';
import { ObjectUtil } from 'qv/utils/object-util';

/** A plain record, addressed by dotted paths, that raises "propertyChange" whenever a write changes a value. */
export class ObservableModel extends EventSource {
  /** The model works on `data` itself, not on a copy. `toObject` answers an instance of `recordClass`. */
  constructor(
    private readonly data: object = {},
    private readonly recordClass?: new () => object,
  ) {
    super();
  }

  static fromObject(data: object): ObservableModel {
    return new ObservableModel(data);
  }

  /** Without a path, the record itself. Null when a record on the way is missing. `T` is the caller's word. */
  get(path?: ''): ModelRecord;
  get<T = unknown>(path: string): T | null | undefined;
  get(path?: string): unknown {
    return path ? readPath(this.data, path) : this.data;
  }

  /** Creates the records on the way. A value that is deep-equal to the present one is ignored. */
  set(path: string, value: unknown): void {
    const oldValue = this.get(path);
    if (isEqual(oldValue, value)) return;
    const { owners, field } = splitPath(path);
    ensureRecord(this.data, owners)[field] = value;
    this.trigger(PropertyChangeEvent.PROPERTY_CHANGE, new PropertyChangeEvent({ path, oldValue, value }));
  }

  /** A one-level copy of a list or record, to be changed and written back. */
  clone<T = unknown>(path: string): T | null | undefined;
  clone(path: string): unknown {
    const value = this.get(path);
    if (Array.isArray(value)) return [...value];
    return isPlainObject(value) ? { ...value } : value;
  }

  toObject(): object {
    return this.recordClass ? setProperties(new this.recordClass(), this.data) : ObjectUtil.sanitize(this.data);
  }

  toJSON(): string {
    return JSON.stringify(ObjectUtil.sanitize(this.data));
  }
}
