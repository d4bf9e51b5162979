import { useMemo } from "react";
import { supportsChannelsAndAgents } from "@/shared/config/contours";
import { useOpenPlace } from "./useOpenPlace";

/** Where a chat leads that is mentioned by its id alone. */
export function useRelationThreadOpeners() {
  const openPlace = useOpenPlace();
  return useMemo(
    () => ({
      onOpenRelationThread: (threadId: string, streamId?: string | null) => openPlace({ threadId, streamId }),
      ...(supportsChannelsAndAgents() && {
        onOpenChannelRelationThread: (channelId: string, threadId: string) =>
          openPlace({ threadId, channelId }),
      }),
    }),
    [openPlace],
  );
}
