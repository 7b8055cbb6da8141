/** Orders names as a reader expects: "Week 2" before "Week 10", and "apples" before "Pears". */
export const compareNames = new Intl.Collator(undefined, { numeric: true }).compare;
