import { IEventSource } from 'qv/core/i-event-source';

/** The accessors of a table's data source from before it had properties. They forward to those. */
export abstract class DeprecatedSourceApi extends IEventSource {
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
  get_data(): this['data'] {
    warn('get_data');
    return this.data;
  }

  /** @deprecated */
  set_data(value: this['data']): void {
    warn('set_data');
    this.data = value;
  }

  /** @deprecated */
  get_hierarchicalData(): this['hierarchicalData'] {
    warn('get_hierarchicalData');
    return this.hierarchicalData;
  }

  /** @deprecated */
  set_hierarchicalData(value: this['hierarchicalData']): void {
    warn('set_hierarchicalData');
    this.hierarchicalData = value;
  }

  /** @deprecated */
  get_itemRenderers(): this['itemRenderers'] {
    warn('get_itemRenderers');
    return this.itemRenderers;
  }

  /** @deprecated */
  set_itemRenderers(value: this['itemRenderers']): void {
    warn('set_itemRenderers');
    this.itemRenderers = value;
  }

  /** @deprecated */
  get_itemRendererFunction(): this['itemRendererFunction'] {
    warn('get_itemRendererFunction');
    return this.itemRendererFunction;
  }

  /** @deprecated */
  set_itemRendererFunction(value: this['itemRendererFunction']): void {
    warn('set_itemRendererFunction');
    this.itemRendererFunction = value;
  }

  /** @deprecated */
  get_sections(): this['sections'] {
    warn('get_sections');
    return this.sections;
  }

  /** @deprecated */
  set_sections(value: this['sections']): void {
    warn('set_sections');
    this.sections = value;
  }

  /** @deprecated */
  get_labelField(): this['labelField'] {
    warn('get_labelField');
    return this.labelField;
  }

  /** @deprecated */
  set_labelField(value: this['labelField']): void {
    warn('set_labelField');
    this.labelField = value;
  }

  /** @deprecated */
  get_detailLabelField(): this['detailLabelField'] {
    warn('get_detailLabelField');
    return this.detailLabelField;
  }

  /** @deprecated */
  set_detailLabelField(value: this['detailLabelField']): void {
    warn('set_detailLabelField');
    this.detailLabelField = value;
  }

  /** @deprecated */
  get_contentField(): this['contentField'] {
    warn('get_contentField');
    return this.contentField;
  }

  /** @deprecated */
  set_contentField(value: this['contentField']): void {
    warn('set_contentField');
    this.contentField = value;
  }

  get_itemRenderer(): this['itemRenderer'] {
    return this.itemRenderer;
  }

  set_itemRenderer(value: this['itemRenderer']): void {
    this.itemRenderer = value;
  }
}

function warn(method: string): void {
  console.warn(`Warning: Using deprecated method TableViewDataSource#${method}`);
}
