import { SortOrder } from 'qv/data/sort-order';

type SortType = typeof LibrarySort.ASC | typeof LibrarySort.DESC;

/** The field and the direction of a sorted query of the library. */
export class LibrarySort {
  static readonly ASC = SortOrder.ASCENDING;
  static readonly DESC = SortOrder.DESCENDING;

  field?: string;

  private isDescending = false;

  constructor({ field, type }: { field?: string; type?: string } = {}) {
    this.field = field;
    this.type = type;
  }

  static create(field?: string, type: string = LibrarySort.ASC): LibrarySort {
    return new LibrarySort({ field, type });
  }

  /** Anything but `DESC` counts as `ASC`. */
  get type(): SortType {
    return this.isDescending ? LibrarySort.DESC : LibrarySort.ASC;
  }

  set type(type: string | undefined) {
    this.isDescending = type === LibrarySort.DESC;
  }

  get direction(): IDBCursorDirection {
    return this.isDescending ? 'prev' : 'next';
  }

  toJSON(): { field?: string; type: SortType } {
    return { field: this.field, type: this.type };
  }
}
