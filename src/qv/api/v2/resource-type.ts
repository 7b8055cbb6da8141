/** The kinds of resource that a server can describe. */
export const ResourceType = { DOCUMENT: 'document', DOCUMENT_PREVIEW: 'document_preview' } as const;
export type ResourceType = (typeof ResourceType)[keyof typeof ResourceType];
