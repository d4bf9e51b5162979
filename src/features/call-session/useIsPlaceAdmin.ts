import { buildChatRoleCapabilities } from "@/entities/chats/roles";
import { useAdministeredStreamIds } from "@/entities/streams/queries";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import { useThreadDetailsQuery } from "@/entities/threads/queries";
import { chatResourceKind } from "@/shared/lib/addresses/threadPaths";
import type { CalledPlace } from "./callSession";

/** Whether the viewer may steer the calls of a conversation, also those that others have begun. */
export function useIsPlaceAdmin({ teamId, threadId, streamId, kind }: CalledPlace): boolean {
  const isChat = kind === "chat";
  const administered = useAdministeredStreamIds(isChat ? null : teamId);
  const resource = chatResourceKind();
  const { data: chat } = useThreadDetailsQuery(isChat ? teamId : null, threadId, { resource });
  const viewerId = useViewerIn(teamId);
  if (!isChat) return administered.has(streamId ?? "");
  if (!chat) return false;
  const { hasRoles, isAdmin } = buildChatRoleCapabilities(chat, viewerId);
  // Where nobody has a role all are equal.
  return isAdmin || !hasRoles;
}
