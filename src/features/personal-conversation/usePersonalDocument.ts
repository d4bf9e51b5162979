import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import { threadDocumentsCache } from "@/entities/documents/cache";
import type { OpenDocumentTab } from "@/entities/documents/openDocuments";
import { parseDocumentNews } from "@/entities/documents/records";
import { PERSONAL_SPACE } from "@/entities/personal-chats/threadKey";
import { globalUsersDocumentTopic } from "@/entities/personal-chats/topics";
import { useViewerIn } from "@/entities/team-overview/viewerIn";
import { useGlobalUsersTopic } from "@/shared/lib/realtime/useGlobalUsersTopic";
import { readAccessToken } from "@/shared/lib/storage/accessToken";
import { memberId, record, text } from "@/shared/lib/wire/record";
import "./personalDocuments";

const parseEditor = record({ id: memberId("user_id"), name: text("user_name").or("") });
type Editor = NonNullable<ReturnType<typeof parseEditor>>;

/** Keeps a document of a personal chat true, and tells who else writes in it. Idle for all others. */
export function usePersonalDocument({ teamId, threadId, docId, isReadOnly }: OpenDocumentTab): Editor[] {
  const client = useQueryClient();
  const viewerId = useViewerIn(PERSONAL_SPACE);
  const [editors, setEditors] = useState<Editor[]>([]);
  const thread = { teamId, threadId };
  const { isTopicReady, joinCount, pushEvent } = useGlobalUsersTopic({
    topic: docId && globalUsersDocumentTopic(docId),
    enabled: teamId === PERSONAL_SPACE,
    accessToken: readAccessToken(),
    onMessage({ event, payload }) {
      const news = event === "document_updated" && parseDocumentNews(payload);
      if (news) threadDocumentsCache.upsertDocument(client, thread, news);
      const editor = /^document_(start|stop)_edited$/.test(event) && parseEditor(payload);
      if (!editor || editor.id === viewerId) return;
      setEditors((known) => [
        ...known.filter((other) => other.id !== editor.id),
        ...(event === "document_start_edited" ? [editor] : []),
      ]);
    },
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: after a break they tell of themselves again
  useEffect(() => {
    setEditors([]);
    if (joinCount > 1 && docId)
      void client.invalidateQueries({ queryKey: threadDocumentsCache.keys.document(thread, docId) });
  }, [joinCount, docId]);
  useEffect(() => {
    if (!isTopicReady || !docId || isReadOnly) return;
    const topic = globalUsersDocumentTopic(docId);
    const tell = (event: string) => void pushEvent(topic, event, { document_id: docId });
    tell("start_edit");
    return () => tell("stop_edit");
  }, [isTopicReady, docId, isReadOnly, pushEvent]);
  return editors;
}
