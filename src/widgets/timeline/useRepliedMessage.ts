import { useQuery } from "@tanstack/react-query";
import { useIsMessageGone } from "@/entities/messages/goneMessages";
import type { ThreadMessage } from "@/entities/messages/records";
import { threadDetailsCache } from "@/entities/threads/cache";
import type { MessageRendererProps } from "./rendererProps";
import type { MessageItem } from "./timelineItems";

interface RepliedInputs {
  item: MessageItem;
  replyToMessage?: ThreadMessage;
  shared: MessageRendererProps;
}

/** What a message answers. Unless it is loaded, the service is asked for it. */
export function useRepliedMessage({
  item,
  replyToMessage,
  shared: { threadId, threadRef, findMessage },
}: RepliedInputs): ThreadMessage | undefined {
  const replyToId = item.message.replyToId ?? "";
  const isGone = useIsMessageGone(replyToId);
  const { data: found } = useQuery({
    queryKey: threadDetailsCache.keys.repliedMessage({ teamId: threadRef.teamId ?? "", threadId }, replyToId),
    queryFn: ({ signal }) => findMessage?.(replyToId, signal) ?? null,
    enabled: Boolean(findMessage) && !replyToMessage && !isGone,
  });
  return replyToMessage ?? (found && !isGone ? found : undefined);
}
