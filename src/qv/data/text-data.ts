import { SingleValueData } from 'qv/data/single-value-data';

/** The one value of a text block. */
export class TextData extends SingleValueData {}
