const FLAGS = [
  "canSendMessages",
  "canCall",
  "canViewThreadNumber",
  "canViewStatus",
  "canEditStatus",
  "canViewDeadline",
  "canViewRelations",
  "canViewDocuments",
  "canViewTags",
  "canViewFiles",
  "canViewMedia",
  "canViewLinks",
  "canViewParticipants",
  "canViewContacts",
  "canAssignResponsible",
  "canRemoveParticipants",
  "canEditDeadline",
  "canEditRelations",
  "canEditDocuments",
  "canEditTags",
  "canEditFiles",
  "canEditMedia",
  "canEditLinks",
  "canEditContacts",
  "canEditParticipants",
  "canDeleteOthersMessages",
] as const;

type ThreadPermission = (typeof FLAGS)[number];

/** What the viewer may do in one conversation. */
export type ThreadPermissions = Record<ThreadPermission, boolean>;

const permissionsBy = (isGranted: (flag: ThreadPermission) => boolean) =>
  Object.fromEntries(FLAGS.map((flag) => [flag, isGranted(flag)])) as ThreadPermissions;

export const RESTRICTED_THREAD_PERMISSIONS = permissionsBy(() => false);

export const DEFAULT_THREAD_PERMISSIONS: ThreadPermissions = {
  ...permissionsBy(() => true),
  canAssignResponsible: false,
  canRemoveParticipants: false,
  canDeleteOthersMessages: false,
};

/** With somebody outside of the workspace. */
export const bridgeDialogPermissions = (canDeleteOthersMessages: boolean): ThreadPermissions => ({
  ...RESTRICTED_THREAD_PERMISSIONS,
  canSendMessages: true,
  canViewFiles: true,
  canViewMedia: true,
  canViewLinks: true,
  canDeleteOthersMessages,
});

/** For somebody who was let into one chat of a stream. */
export const GUEST_THREAD_PERMISSIONS: ThreadPermissions = {
  ...DEFAULT_THREAD_PERMISSIONS,
  canEditStatus: false,
  canEditDeadline: false,
  canEditRelations: false,
  canEditTags: false,
  canEditContacts: false,
  canEditParticipants: false,
};

type DerivedPermission =
  "canCall" | "canAssignResponsible" | "canRemoveParticipants" | "canDeleteOthersMessages";

/** The viewer's rights in a stream, as far as its chats depend on them. */
type StreamRights = Omit<ThreadPermissions, DerivedPermission> & {
  isStreamAdmin: boolean;
  isTeamAdmin: boolean;
};

export function toThreadUiPermissions(access: StreamRights): ThreadPermissions {
  const isAdmin = access.isStreamAdmin || access.isTeamAdmin;
  const permissions = {
    ...access,
    canCall: access.canSendMessages,
    canAssignResponsible: access.canViewParticipants,
    canRemoveParticipants: access.canViewParticipants,
    canDeleteOthersMessages: access.canSendMessages && isAdmin,
  };
  return permissionsBy((flag) => permissions[flag]);
}
