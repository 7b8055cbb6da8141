/** What an account may want a portal for. */
export const PortalRoles = {
  ROLE_CONSUMPTION: 'consumption',
  ROLE_CREATION: 'creation',
  ROLE_MEDIA_CREATION: 'media_creation',
  ROLE_PUBLICATION: 'publication',
} as const;
export type PortalRole = (typeof PortalRoles)[keyof typeof PortalRoles];
