import { useMemo } from "react";
import { useIsUserOnline, useLastSeen, useOnlineMemberCount } from "@/entities/team-overview/online";
import { isDirectChat } from "@/entities/team-overview/peers";
import { formatLastSeen } from "@/entities/users/lastSeen";
import type { ThreadResource } from "@/shared/lib/addresses/threadPaths";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useNowMs } from "@/shared/lib/react/useNowMs";
import type { MemberId } from "@/shared/lib/wire/ids";
import {
  type ChatHeaderModel,
  chatHeaderModel,
  directChatCounterpart,
  type HeaderChat,
} from "./chatHeaderModel";

const NOBODY: never[] = [];

export function useChatHeaderModel(
  chat: HeaderChat | null,
  currentUserId: MemberId | null,
  { resource }: { resource?: ThreadResource } = {},
): ChatHeaderModel | null {
  useI18n();
  const isDirect = isDirectChat(chat);
  const counterpart = chat && isDirect ? directChatCounterpart(chat, currentUserId) : null;
  const isOnline = useIsUserOnline(counterpart?.id);
  const lastSeen = useLastSeen(counterpart?.id);
  const memberIds = useMemo(
    () => (isDirect ? NOBODY : (chat?.users?.map(({ id }) => id) ?? NOBODY)),
    [isDirect, chat],
  );
  const onlineCount = useOnlineMemberCount(memberIds, currentUserId);
  // "5 minutes ago" grows older while one looks at it.
  useNowMs();

  if (!chat) return null;
  const lastSeenText = lastSeen ? formatLastSeen({ ...lastSeen, isOnline }) : null;
  return chatHeaderModel(chat, currentUserId, {
    counterpart: resource === "chat" ? { isOnline, lastSeenText } : null,
    onlineCount,
  });
}
