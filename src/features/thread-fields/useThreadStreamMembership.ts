import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useNavigate } from "react-router";
import { boardThreadsCache } from "@/entities/streams/boardThreadsCache";
import { streamCache } from "@/entities/streams/cache";
import { threadStreamErrorMessage } from "@/entities/streams/texts";
import { forgetThreadPreview } from "@/entities/streams/threadActions";
import { addThreadToStream, removeThreadFromStream } from "@/entities/threads/api";
import { threadDetailsCache } from "@/entities/threads/cache";
import { parseThreadStreams, type ThreadStreamRef } from "@/entities/threads/records";
import { isAbortError } from "@/shared/lib/async/abort";
import { translate } from "@/shared/lib/i18n/translate";
import { OWN_ERROR_MUTATION } from "@/shared/lib/query/ownErrorMutation";
import { chosenPath } from "@/shared/lib/routes/appNavigationStore";
import { isPathInside } from "@/shared/lib/routes/parsers";
import { streamChatPath } from "@/shared/lib/routes/paths";
import { appToast } from "@/shared/lib/toast";

interface Membership {
  teamId: string;
  threadId: string;
  /** Through which the chat is open. */
  routeStreamId: string | null;
  streams: readonly ThreadStreamRef[];
}

/** Puts a chat into more streams of its workspace, and takes it out of them. */
export function useThreadStreamMembership({ teamId, threadId, routeStreamId, streams }: Membership) {
  const client = useQueryClient();
  const navigate = useNavigate();
  const thread = { teamId, threadId };
  const place = { streamId: routeStreamId };

  const refresh = (streamId: string) => {
    void client.invalidateQueries({ queryKey: threadDetailsCache.keys.detailsPrefix(thread) });
    boardThreadsCache.refetchStreamSoon(client, { teamId, streamId });
    streamCache.refetchListPreviewsSoon(client, teamId);
  };
  const tellFailure = (error: unknown, operation: "add" | "remove", failure: string) => {
    if (!isAbortError(error)) appToast.error(threadStreamErrorMessage(error, operation, translate(failure)));
  };

  const add = useMutation({
    ...OWN_ERROR_MUTATION,
    mutationFn: ({ streamId, statusId }: { streamId: string; streamName: string; statusId: string | null }) =>
      addThreadToStream(teamId, threadId, { streamId, statusId }, place),
    onSuccess(answer, { streamId, streamName }) {
      const added: ThreadStreamRef = {
        id: streamId,
        name: streamName,
        status: null,
        kanbanStatusPosition: null,
        customFields: [],
      };
      const known = streams.some(({ id }) => id === streamId) ? [...streams] : [...streams, added];
      const now = parseThreadStreams(answer) ?? known;
      threadDetailsCache.applyDetailsPatch(client, thread, { streams: now });
      refresh(streamId);
      appToast.success(translate("Чат добавлен в команду «{{stream}}»", { stream: streamName }));
    },
    onError: (error) => tellFailure(error, "add", "Не удалось добавить чат в команду"),
  });

  const remove = useMutation({
    ...OWN_ERROR_MUTATION,
    mutationFn: (streamId: string) => removeThreadFromStream(teamId, threadId, streamId, place),
    onSuccess(_, streamId) {
      const stream = { teamId, streamId };
      threadDetailsCache.dropStreamFromDetails(client, thread, streamId);
      boardThreadsCache.removeThread(client, stream, threadId);
      forgetThreadPreview(client, stream, threadId);
      streamCache.refreshListPreviewsAfterLeave(client, teamId);
      refresh(streamId);
      // Whoever has gone elsewhere meanwhile stays there.
      if (!isPathInside(chosenPath(), streamChatPath(streamId, threadId))) return;
      const next = streams.find(({ id }) => id !== streamId);
      void navigate(next ? streamChatPath(next.id, threadId) : "/", { replace: true });
    },
    onError: (error) => tellFailure(error, "remove", "Не удалось снять чат с команды"),
  });

  return {
    addToStream: add.mutate,
    isAdding: add.isPending,
    removeFromStream: remove.mutate,
    isRemoving: remove.isPending,
  };
}
