/** What a link asks for. */
export const AppServiceResourceType = {
  VEVERAVOD_DOCUMENT: 'document',
  VEVERAVOD_DOCUMENT_PREVIEW: 'document_preview',
  AUTH_WORKFLOW: 'auth_workflow',
  STROVI_ISSUE: 'issue',
  STROVI_PUBLICATION: 'publication',
  INVITATION: 'invitation',
  PORTAL: 'portal',
  SERVER: 'server',
} as const;
