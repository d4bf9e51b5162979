import { useNavigate } from "react-router";
import type { MessageMirror } from "@/entities/relations/records";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { getThread } from "@/entities/threads/api";
import { isChatThread } from "@/entities/threads/kinds";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { isAccessLostError } from "@/shared/lib/query/errorPolicy";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { chosenPath } from "@/shared/lib/routes/appNavigationStore";
import { channelThreadPath } from "@/shared/lib/routes/channelPaths";
import { bridgeDialogPath, chatPath, streamChatPath } from "@/shared/lib/routes/paths";
import { appToast } from "@/shared/lib/toast";
import type { RelationEntry } from "./relationEntry";

/** A conversation, with as much of where it stands as is known. */
export type Place = Pick<MessageMirror["place"], "threadId"> &
  Partial<MessageMirror["place"]> & {
    /** Of a chat that stands in an outside channel. */
    channelId?: string;
  };

/** The other side of a relation. */
export function relationPlace({
  id: threadId,
  kind: type,
  stream,
  channel,
  bridge,
  externalThreadId,
}: RelationEntry): Place {
  const ids = { streamId: stream?.id, channelId: channel?.id, bridgeId: bridge?.id };
  return { threadId, type, ...ids, externalThreadId };
}

/** Opens a conversation that a relation, a label or a mention names. */
export function useOpenPlace(): (place: Place) => void {
  const { t } = useI18n();
  const navigate = useNavigate();
  const teamId = useActiveWorkspaceId();
  return useStableCallback(async (place: Place) => {
    const known = placePath(place);
    if (known) return void navigate(known);
    if (!teamId) return;
    const cameFrom = chosenPath();
    try {
      const path = await findPath(teamId, place.threadId);
      if (!path) appToast.error(t("Чат недоступен"));
      // Whoever has gone on meanwhile isn't called back.
      else if (chosenPath() === cameFrom) void navigate(path);
    } catch (error) {
      appToast.error(t(isAccessLostError(error) ? "Чат недоступен" : "Не удалось открыть чат"));
    }
  });
}

/** Null: the service has to be asked. */
function placePath(place: Place): string | null {
  const { type, threadId, streamId, channelId, bridgeId, externalThreadId } = place;
  if (channelId) return channelThreadPath(channelId, threadId);
  if (type === "chat") return chatPath(threadId);
  if (type === "bridge_dialog") {
    return bridgeId && externalThreadId ? bridgeDialogPath(bridgeId, externalThreadId) : null;
  }
  return streamId ? streamChatPath(streamId, threadId) : null;
}

/** Null: it is no chat by itself, as the dialogs of bridges. */
async function findPath(teamId: string, threadId: string): Promise<string | null> {
  const details = await getThread(teamId, threadId);
  if (details && isChatThread(details)) return chatPath(threadId);
  const streamId = details?.streamId ?? details?.stream?.id;
  return streamId ? streamChatPath(streamId, threadId) : null;
}
