import type { ParameterRecord } from 'platform/engine-protocol/document';
import { UidUtil } from 'qv/utils/uid-util';

export type ParameterSetStatus = 'deleted' | 'updated' | 'added' | 'error';

/**
 * One choice of values for a document's parameters, and the file that the server made for it. Its fields are its
 * stored form, and it comes back from the library as a plain record, so it has no methods.
 */
export class ParameterSet {
  static readonly STATUS_DELETE = 'deleted';
  static readonly STATUS_UPDATE = 'updated';
  static readonly STATUS_ADD = 'added';
  static readonly STATUS_ERROR = 'error';

  path: string | null = null;
  fileName: string | null = null;
  name: string | null = null;
  /** The work that is pending; null when there is none. */
  status: ParameterSetStatus | null = null;
  /** Its file is the one that the document shows. */
  selected = false;
  /** It stands for the document as it was first downloaded, and is always the first of an item's sets. */
  original = false;
  parameters: ParameterRecord[] = [];
  /** While a change of `parameters` has not been downloaded: the values for which the file was made. */
  valuesInFile?: ParameterRecord[];
  /** Since its file was made, another version of the document has been downloaded. */
  isOutdated?: boolean;
  id = UidUtil.generateUID();

  constructor(fields: Partial<ParameterSet> = {}) {
    Object.assign(this, fields);
  }
}
