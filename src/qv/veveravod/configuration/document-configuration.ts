/*
 * Turns a configuration reply into a configuration whose `reportInfo` is a `DocumentInfo`, with
 * getters for dates and size.
 */
import type { ConfigurationReply } from 'platform/engine-protocol/actions';
import type { ConfigurationRecord } from 'platform/engine-protocol/configuration';
import { DocumentInfo } from 'qv/veveravod/configuration/document-info';

/** A document's configuration together with the facts about its file. */
export interface DocumentConfiguration extends ConfigurationRecord {
  reportInfo: DocumentInfo;
}

export const DocumentConfiguration = {
  // Copies the top level alone; nested records stay shared with the reply.
  fromObject: (reply: ConfigurationReply): DocumentConfiguration => ({
    ...reply,
    reportInfo: new DocumentInfo(reply.reportInfo),
  }),
};
