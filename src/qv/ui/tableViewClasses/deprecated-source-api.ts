/*
 * Keeps old `get_` and `set_` calls working on a data source that now has properties. Most
 * accessors are closures made by `getterOf` and `setterOf` for each instance; they warn on the
 * console and then read or write the property of the same name. The property is looked up at the
 * time of the call, so it doesn't matter that subclasses fill it in after these fields are
 * created.
 */
import { IEventSource } from 'qv/core/i-event-source';

/** The accessors of a table's data source from before it had properties. They forward to those. */
export abstract class DeprecatedSourceApi extends IEventSource {
  /**
   * Abstract members emit no code; the subclass supplies them. An optional one that is left out
   * reads as undefined.
   */
  abstract data: unknown;
  abstract hierarchicalData: unknown;
  abstract itemRenderers?: unknown;
  abstract itemRendererFunction?: unknown;
  abstract sections: unknown;
  abstract labelField: unknown;
  abstract detailLabelField: unknown;
  abstract contentField: unknown;
  abstract itemRenderer: unknown;

  /** @deprecated */
  readonly get_data = getterOf(this, 'data');
  /** @deprecated */
  readonly set_data = setterOf(this, 'data');
  /** @deprecated */
  readonly get_hierarchicalData = getterOf(this, 'hierarchicalData');
  /** @deprecated */
  readonly set_hierarchicalData = setterOf(this, 'hierarchicalData');
  /** @deprecated */
  readonly get_itemRenderers = getterOf(this, 'itemRenderers');
  /** @deprecated */
  readonly set_itemRenderers = setterOf(this, 'itemRenderers');
  /** @deprecated */
  readonly get_itemRendererFunction = getterOf(this, 'itemRendererFunction');
  /** @deprecated */
  readonly set_itemRendererFunction = setterOf(this, 'itemRendererFunction');
  /** @deprecated */
  readonly get_sections = getterOf(this, 'sections');
  /** @deprecated */
  readonly set_sections = setterOf(this, 'sections');
  /** @deprecated */
  readonly get_labelField = getterOf(this, 'labelField');
  /** @deprecated */
  readonly set_labelField = setterOf(this, 'labelField');
  /** @deprecated */
  readonly get_detailLabelField = getterOf(this, 'detailLabelField');
  /** @deprecated */
  readonly set_detailLabelField = setterOf(this, 'detailLabelField');
  /** @deprecated */
  readonly get_contentField = getterOf(this, 'contentField');
  /** @deprecated */
  readonly set_contentField = setterOf(this, 'contentField');

  /**
   * An ordinary method on the prototype, as is its setter, and neither of them warns.
   */
  get_itemRenderer(): this['itemRenderer'] {
    return this.itemRenderer;
  }

  set_itemRenderer(value: this['itemRenderer']): void {
    this.itemRenderer = value;
  }
}

function getterOf<Source, Name extends keyof Source & string>(source: Source, name: Name) {
  return (): Source[Name] => {
    // Warns at every call, not just the first.
    warn(`get_${name}`);
    return source[name];
  };
}

function setterOf<Source, Name extends keyof Source & string>(source: Source, name: Name) {
  return (value: Source[Name]): void => {
    warn(`set_${name}`);
    // A plain assignment, so a setter on the subclass runs as usual.
    source[name] = value;
  };
}

function warn(method: string): void {
  console.warn(`Warning: Using deprecated method TableViewDataSource#${method}`);
}
