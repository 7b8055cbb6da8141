/** What every kind of condition has. A level holds at most one for each field. */
export interface Filter {
  fieldId: string;
}
