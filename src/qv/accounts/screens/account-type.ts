/** The kinds of account that can be added: on one of the two cloud servers, or on an enterprise server. */
export const AccountType = {
  ORLANI_BUSINESS_NA: 'orlaniBusinessNA',
  ORLANI_BUSINESS_EU: 'orlaniBusinessEU',
  ORLANI_ES: 'ORLANI_ES',
} as const;

export type AccountType = (typeof AccountType)[keyof typeof AccountType];
