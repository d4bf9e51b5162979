import { useEffect } from "react";
import { showDocument } from "@/entities/documents/documentEdits";
import { useDocumentQuery } from "@/entities/documents/documentQueries";
import { type OpenDocumentTab, useOpenDocumentsStore } from "@/entities/documents/openDocuments";
import { useThreadDetailsTopic } from "@/entities/threads/realtime";
import { useRejoinResync } from "@/shared/lib/realtime/useRejoinResync";
import { useTeamTokenQuery } from "@/shared/lib/session/useTeamTokenQuery";

/** As the service has it, kept true by the events of its chat: that may be another than the one on the screen. */
export function useLiveDocument(tab: OpenDocumentTab) {
  const query = useDocumentQuery(tab, tab.docId);
  const { data, refetch } = query;
  const { joinCount } = useThreadDetailsTopic({ ...tab, token: useTeamTokenQuery(tab.teamId).data });
  // After the first join too: somebody may have saved since the text was loaded.
  useRejoinResync({ joinCount, enabled: tab.docId !== null, resync: refetch, forceInitialResync: true });
  useEffect(() => {
    if (tab.docId === null) showDocument(tab, null);
    else if (data) showDocument(tab, data);
    if (data && data.title !== tab.title)
      useOpenDocumentsStore.getState().updateTab(tab.id, { title: data.title });
  }, [tab, data]);
  return query;
}
