/** A link into the app, taken apart. */
export class AppServiceResource {
  /** The link as it arrived. */
  declare url: string;
  /** An `AppServiceResourceType`, or whatever else a version-2 link says. */
  declare type?: string;
  /** The link's grammar. */
  declare version: 1 | 2;
  declare serverURL: string;
  declare portalID?: string;
  declare documentID?: string;
  declare documentTitle?: string;
  declare accountID?: string;
  declare userID?: string;
  declare invitationID?: string;
  /** The link was followed inside a document, and the way back leads there. */
  declare linkedDocument?: boolean;
  declare auth_workflow_uid?: string;
  declare realm?: string;
  /** An address to return to afterwards. */
  declare callback?: string | null;
}
