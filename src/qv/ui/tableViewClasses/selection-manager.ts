type Key = string | number;

/** A set of chosen keys, each with optional data. Keys are compared as texts, and listed as a record lists its fields. */
export class SelectionManager<Data = unknown> {
  private selected: Record<string, Data | undefined> = Object.create(null);

  isEmpty(): boolean {
    return this.toArray().length === 0;
  }

  isSelected(key: Key): boolean {
    return key in this.selected;
  }

  /** False when the key was selected already; it then keeps its data. */
  select(key: Key, data?: Data): boolean {
    if (this.isSelected(key)) return false;
    this.selected[key] = data;
    return true;
  }

  /** False when the key wasn't selected. */
  deselect(key: Key): boolean {
    return this.isSelected(key) && delete this.selected[key];
  }

  /** Answers whether the key is selected afterwards. */
  toggle(key: Key, data?: Data): boolean {
    return !this.deselect(key) && this.select(key, data);
  }

  reset(): void {
    this.selected = Object.create(null);
  }

  toArray(): string[] {
    return Object.keys(this.selected);
  }

  /** One entry for each key that has data. */
  toDataArray(): Data[] {
    return Object.values(this.selected).filter((data) => data !== undefined);
  }
}
