import { useMemo } from "react";
import { useNavigate } from "react-router";
import type { ThreadCallbacks } from "@/features/conversation/threadCallbacks";
import { channelThreadPath, streamChatPath } from "@/shared/lib/routes/paths";
import { isWireId } from "@/shared/lib/wire/wireId";

type Openers = Pick<ThreadCallbacks, "onOpenRelationThread" | "onOpenChannelRelationThread">;

const NOWHERE: Openers = {};

/** Where the mentions of related chats lead. A chat without a stream of its own is looked for in the given one. */
export function useRelationThreadOpeners({
  teamId,
  fallbackStreamId,
}: {
  teamId: string | null | undefined;
  fallbackStreamId?: string | number | null;
}): Openers {
  const navigate = useNavigate();
  return useMemo(() => {
    if (!teamId) return NOWHERE;
    return {
      onOpenChannelRelationThread: (channelId, threadId) =>
        void navigate(channelThreadPath(teamId, channelId, threadId)),
      ...(isWireId(fallbackStreamId) && {
        onOpenRelationThread(threadId, streamId) {
          if (!isWireId(threadId)) return;
          void navigate(streamChatPath(teamId, isWireId(streamId) ? streamId : fallbackStreamId, threadId));
        },
      }),
    };
  }, [teamId, fallbackStreamId, navigate]);
}
