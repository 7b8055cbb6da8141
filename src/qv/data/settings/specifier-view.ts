import type { View2 } from 'qv/ui/view2';

/** The row that a settings screen has built for an item, with the item's type. */
export class SpecifierView {
  constructor(
    public type: string | undefined,
    public view: View2,
  ) {}
}
