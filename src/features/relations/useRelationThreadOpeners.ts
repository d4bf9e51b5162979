import { useMemo } from "react";
import { useNavigate } from "react-router";
import { channelThreadPath } from "@/shared/lib/routes/paths";
import { useOpenPlace } from "./useOpenPlace";

/** Where a chat leads that is mentioned by its id alone. */
export function useRelationThreadOpeners() {
  const navigate = useNavigate();
  const openPlace = useOpenPlace();
  return useMemo(
    () => ({
      onOpenRelationThread: (threadId: string, streamId?: string | null) => openPlace({ threadId, streamId }),
      onOpenChannelRelationThread: (channelId: string, threadId: string) =>
        void navigate(channelThreadPath(null, channelId, threadId)),
    }),
    [navigate, openPlace],
  );
}
