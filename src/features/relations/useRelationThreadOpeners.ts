import { useMemo } from "react";
import { useNavigate } from "react-router";
import { streamChatPath } from "@/shared/lib/routes/paths";

type Id = string;

/** Where a related chat or its mention leads. One that names no stream of its own is looked for in the fallback. */
export function useRelationThreadOpeners({
  teamId,
  fallbackStreamId,
}: {
  teamId: string | null | undefined;
  fallbackStreamId?: Id | null;
}): { onOpenRelationThread?: (threadId: Id, streamId?: Id | null) => void } {
  const navigate = useNavigate();
  return useMemo(() => {
    if (!teamId || !fallbackStreamId) return {};
    return {
      onOpenRelationThread(threadId, streamId) {
        if (!threadId) return;
        void navigate(streamChatPath(teamId, streamId ? streamId : fallbackStreamId, threadId));
      },
    };
  }, [navigate, teamId, fallbackStreamId]);
}
