/** A cell's value (`v`) with its formatted text (`f`). */
export class CellData<T = unknown> {
  constructor(
    public v: T,
    public f: string,
  ) {}
}
