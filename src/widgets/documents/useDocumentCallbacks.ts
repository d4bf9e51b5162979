import { useMemo } from "react";
import type { OpenDocumentTab } from "@/entities/documents/openDocuments";
import { useThreadSurfaceStore } from "@/features/conversation/surfaceStore";
import type { ThreadCallbacks } from "@/features/conversation/threadCallbacks";
import { useThreadData, useThreadPermissions } from "@/features/conversation/threadData";
import { useThreadSurfaceContext } from "@/features/conversation/threadSurface";
import { isFeatureEnabled } from "@/shared/config/build";
import { loadAfterStart } from "@/shared/lib/react/afterStart";

const documents = loadAfterStart(() => import("@/entities/documents/openDocuments"));

/** Documents open in windows over the conversation that they belong to. */
export function useDocumentCallbacks(): ThreadCallbacks {
  const place = useThreadData((data) => data.place);
  const { canEditDocuments } = useThreadPermissions();
  const isMobile = useThreadSurfaceContext().surface === "mobile";
  return useMemo(() => {
    if (!isFeatureEnabled("documents-ui") || place.resource === "bridge_dialog") return {};
    // The chats of a workspace that stand in no stream only show what they have.
    const canCreate = canEditDocuments && (place.streamId !== null || !place.teamId);
    const store = async () => {
      // On a phone they would lie over the document.
      if (isMobile) useThreadSurfaceStore.getState().setSidebarOpen(false);
      return (await documents.load()).useOpenDocumentsStore.getState();
    };
    const open = async (docId: string, more?: Partial<OpenDocumentTab & { docId: string }>) =>
      (await store()).openDocTab({ ...place, docId, title: "", isReadOnly: !canEditDocuments, ...more });
    return {
      onOpenDocument: (docId, home) => void open(docId, home),
      onOpenDocumentCitation: ({ docId, blockId, searchText, home }) =>
        void open(docId, { ...home, scrollToBlockId: blockId, scrollToText: searchText }),
      onCreateDocument: canCreate ? async () => (await store()).openNewDocTab(place) : undefined,
    };
  }, [place, canEditDocuments, isMobile]);
}
