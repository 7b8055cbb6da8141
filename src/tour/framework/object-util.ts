import { ObjectUtil as AppObjectUtil, copyData } from 'qv/utils/object-util';

/** The app's record operations. `copy` cuts a cycle without a message. */
export const ObjectUtil: typeof AppObjectUtil = { ...AppObjectUtil, copy: (value) => copyData(value) };
