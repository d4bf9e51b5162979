import { useMemo } from "react";
import { idsMissingFrom, resolveTeamMessageScopeName } from "@/entities/messages/scope";
import { useStreamsMemberIds } from "@/entities/streams/queries";
import type { ThreadAbout } from "@/features/conversation/threadData";
import { offers } from "@/shared/config/contours";
import { normalizeWireId } from "@/shared/lib/wire/wireId";

type Id = string;

interface MessageAudience {
  /** The stream's name, where a message may be meant for it alone; else null. */
  teamName: string | null;
  /** Who takes part without being in any of the chat's streams. Null until it is known who is in them. */
  guestIds: ReadonlySet<string> | null;
}

const EVERYBODY: MessageAudience = { teamName: null, guestIds: null };

/** Who sees the messages of a stream's chat that others take part in too. */
export function useMessageAudience(
  teamId: string | null | undefined,
  streamId: Id | null | undefined,
  enabled: boolean,
  { details, isGuest }: Pick<ThreadAbout, "details" | "isGuest">,
  /** Some of the messages were written for one stream alone. */
  hasScopedMessages: boolean,
): MessageAudience {
  const isActive = enabled && !isGuest && Boolean(streamId) && offers("streamRoutes");
  const { streams, users } = details ?? {};

  const streamIds = useMemo(
    () =>
      [...new Set([streamId, ...(streams ?? []).map(({ id }) => id)].map(normalizeWireId))].filter(
        (id) => id !== null,
      ),
    [streamId, streams],
  );
  const memberIds = useStreamsMemberIds(teamId, isActive ? streamIds : [], { enabled: isActive })?.userIds;

  return useMemo(() => {
    if (!isActive) return EVERYBODY;
    const userIds = (users ?? []).map(({ id }) => id);
    return {
      teamName: resolveTeamMessageScopeName(streams, streamId, userIds, memberIds, hasScopedMessages),
      guestIds: memberIds?.size ? idsMissingFrom(userIds, memberIds) : null,
    };
  }, [isActive, streams, users, streamId, memberIds, hasScopedMessages]);
}
