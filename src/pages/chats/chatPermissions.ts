import { isPersonalChat, isSystemChat } from "@/entities/threads/kinds";
import {
  DEFAULT_THREAD_PERMISSIONS,
  RESTRICTED_THREAD_PERMISSIONS,
  type ThreadPermissions,
} from "@/entities/threads/permissions";
import type { ThreadDetails } from "@/entities/threads/records";

/** The service's own chat can only be read. */
const SYSTEM_CHAT_PERMISSIONS: ThreadPermissions = {
  ...RESTRICTED_THREAD_PERMISSIONS,
  canViewFiles: true,
  canViewMedia: true,
  canViewLinks: true,
};

export function chatPermissions(
  details: Pick<ThreadDetails, "type"> | null,
  isChatAdmin: boolean,
): ThreadPermissions {
  if (!details) return DEFAULT_THREAD_PERMISSIONS;
  if (isSystemChat(details)) return SYSTEM_CHAT_PERMISSIONS;
  const hasMembers = !isPersonalChat(details);
  return {
    ...DEFAULT_THREAD_PERMISSIONS,
    canEditParticipants: hasMembers,
    canRemoveParticipants: hasMembers,
    canAssignResponsible: false,
    canDeleteOthersMessages: hasMembers && isChatAdmin,
  };
}
