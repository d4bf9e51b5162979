import type { QueryClient } from "@tanstack/react-query";
import { partWithChat } from "@/entities/drafts/offerDraft";
import type { StreamKey } from "@/entities/streams/cache";
import { createThreadActions } from "@/entities/streams/threadActions";
import { translate } from "@/shared/lib/i18n/translate";
import { offerUndo } from "@/shared/lib/offerUndo";
import { hideThread } from "./hiddenThreads";

const UNDO_MS = 10_000;
const MAX_TITLE = 60;

/** A chat of a stream is gone at once on screen; the service hears of it when it can't be undone any more. */
export function deleteThreadWithUndo(
  client: QueryClient,
  stream: StreamKey,
  { id, title, onUndo }: { id: string; title?: string; onUndo?: () => void },
): void {
  const { restore, release } = hideThread(client, id);
  offerUndo(deletedChatText(id, title), {
    undoMs: UNDO_MS,
    undoLabel: translate("Вернуть"),
    undo() {
      restore();
      onUndo?.();
    },
    // The user is told of a failure.
    commit: () =>
      partWithChat(stream.teamId, id, () => createThreadActions(client, stream).deleteThread(id)).then(
        release,
        restore,
      ),
  });
}

/** Chats may share a title, so the end of the id says which one it was. */
export function deletedChatText(threadId: string, title?: string): string {
  const id = `#${threadId.slice(-6).toUpperCase()}`;
  if (!title) return translate("Чат {{id}} удалён", { id });
  const short = title.length > MAX_TITLE ? `${title.slice(0, MAX_TITLE).trimEnd()}…` : title;
  return translate("Чат «{{title}}» {{id}} удалён", { title: short, id });
}
