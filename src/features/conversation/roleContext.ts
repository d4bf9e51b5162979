import { useMemo } from "react";
import { buildChatRoleCapabilities, type ChatRoleCapabilities } from "@/entities/chats/roles";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import type { ThreadDetails } from "@/entities/threads/records";
import type { ThreadResource } from "@/shared/lib/addresses/threadPaths";
import { useOptionalThreadData } from "./threadData";

type Id = string;

export interface ChatRoleContext {
  details: ThreadDetails | null;
  /** What the viewer may do to the chat and its members. */
  caps: ChatRoleCapabilities;
  teamId: string;
  threadId?: Id;
  resource?: ThreadResource;
}

/** Outside of a conversation nobody has a role. */
export function useChatRoleContext(): ChatRoleContext {
  const data = useOptionalThreadData(({ about, place }) => ({ ...place, details: about.details }));
  const teamId = data?.teamId ?? "";
  const viewerId = useViewerIn(teamId);
  const details = data?.details ?? null;
  const caps = useMemo(() => buildChatRoleCapabilities(details ?? {}, viewerId), [details, viewerId]);
  return { details, caps, teamId, threadId: details?.id, resource: data?.resource };
}
