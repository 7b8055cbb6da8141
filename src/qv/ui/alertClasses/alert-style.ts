/** Ready-made sets of input fields for an alert. */
export const AlertStyle = {
  DEFAULT: 'default',
  PROMPT: 'prompt',
  PASSWORD: 'password',
  LOGIN: 'login',
} as const;

export type AlertStyle = (typeof AlertStyle)[keyof typeof AlertStyle];
