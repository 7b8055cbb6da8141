/** What a caller has to present to a resource: the client's credentials, the user's token, or nothing. */
export const ResourceAccessType = { CLIENT: 'client', TOKEN: 'token', HTTP: 'http' } as const;
export type ResourceAccessType = (typeof ResourceAccessType)[keyof typeof ResourceAccessType];
