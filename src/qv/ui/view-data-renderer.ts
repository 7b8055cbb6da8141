import { View2 } from 'qv/ui/view2';

/** A view whose `data` is the model of its template. Every assignment renders the template again. */
export class ViewDataRenderer extends View2 {
  get data(): unknown {
    return this.tmplModel;
  }

  set data(data: unknown) {
    this.tmplModel = typeof data === 'object' ? data : undefined;
  }
}
