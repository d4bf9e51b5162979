import type { ThreadCallbacks } from "@/features/conversation/threadCallbacks";
import { formatParticipantCount } from "@/shared/lib/format/participantCount";

interface SubtitleParts {
  isChat: boolean;
  isPersonalChat?: boolean;
  participantCount?: number;
  onlineCount?: number;
  statusName?: string;
  /** Where the thread stands. */
  breadcrumb?: string;
}

export function threadHeaderSubtitle({
  isChat,
  isPersonalChat = false,
  participantCount,
  onlineCount = 0,
  statusName,
  breadcrumb,
}: SubtitleParts): string | undefined {
  const participants = participantCount ? formatParticipantCount(participantCount, onlineCount) : undefined;
  const main = isChat
    ? !isPersonalChat && participants
    : [statusName, participants].filter(Boolean).join(" · ");
  return main || breadcrumb || undefined;
}

export function threadMenuVisibility({
  onCopyLink,
  onDeleteThread,
  canManageThread = true,
  canDeleteThread,
}: Pick<ThreadCallbacks, "onCopyLink" | "onDeleteThread" | "canManageThread" | "canDeleteThread">) {
  return {
    showCopyLink: onCopyLink !== undefined,
    showDelete: onDeleteThread !== undefined && (canDeleteThread !== undefined || canManageThread),
    isDeleteEnabled: canDeleteThread ?? canManageThread,
  };
}
