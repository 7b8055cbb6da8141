/** A field chosen on the sort screens. */
export class Field {
  global = false;
  key = false;

  constructor(
    public id: string,
    public name?: string,
  ) {}
}
