/** Whether a request signs the user in when there is no token, or goes without one. */
export const TokenType = { OPTIONAL: 'optional', REQUIRED: 'required' } as const;
export type TokenType = (typeof TokenType)[keyof typeof TokenType];
