import { BatchingAppender } from 'platform/log-appenders';

const MAX_BATCH_LENGTH = 4000;

/** Hands the text of each batch of events to a function, such as one that calls the server's API. */
export class ApiAppender extends BatchingAppender {
  constructor(private readonly executionFunction: (text: string) => unknown) {
    super();
    if (!executionFunction) {
      throw new Error('MissingParameterError: ApiAppender requires valid parameter "executionHandler');
    }
    if (typeof executionFunction !== 'function') {
      throw new Error(
        'InvalidParameterTypeError: ApiAppender requires parameter "executionHandler" to be of type "function"',
      );
    }
  }

  protected send(text: string): undefined {
    this.executionFunction(text.slice(0, MAX_BATCH_LENGTH));
  }
}
