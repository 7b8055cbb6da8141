import samples from 'generated/samples.json';
import { ViewType } from 'qv/data/view-type';
import { SAMPLES_ID } from 'qv/library/library-record';
import type { Content } from 'qv/storage/content';
import { FileType } from 'qv/storage/file-type';

/** A sample, described as a server would describe it. */
export interface SampleContent extends Content {
  readOnly: boolean;
  is_data_set: boolean;
  creator_uid: string;
  /** Below the app's web folder. */
  path: string;
}

/** What each view type is, in a word. */
const KINDS: Record<string, string> = {
  ROVEN: 'Dashboard',
  DORVAN: 'List',
  STRAVEL: 'Grid',
  KIRVO: 'Board',
  GRAVO: 'Table',
};

/** The samples that ship with the app, with the sizes and dates of their files. */
export const sampleContents: readonly SampleContent[] = samples.map((sample) => ({
  uid: sample.fileName,
  displayName: `Sample - ${ViewType.prettify(sample.viewType)} ${KINDS[sample.viewType]}`,
  dateCreated: sample.dateCreated,
  dateModified: sample.dateUpdated,
  fileSize: sample.fileSize,
  fileType: FileType.VEVERAVOD,
  isFolder: false,
  readOnly: false,
  versionUid: SAMPLES_ID,
  view_type: ViewType.fromZPXViewType(sample.viewType),
  is_data_set: false,
  creator_uid: SAMPLES_ID,
  path: `samples/${sample.fileName}`,
  extension: 'zpx',
}));
