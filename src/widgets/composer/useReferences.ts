import { useMemo } from "react";
import { useImposedPermissions } from "@/features/conversation/ThreadPermissionsProvider";
import { useThreadData } from "@/features/conversation/threadData";
import { toRelationItems } from "./relationItems";

const NOTHING: never[] = [];

/** What texts of the open conversation can name, as far as the viewer may see it. */
export function useReferences() {
  const imposed = useImposedPermissions();
  const { relations, ...names } = useThreadData((data) => {
    const { canViewContacts, canViewRelations } = imposed ?? data.permissions;
    return {
      teamId: data.place.teamId,
      streamId: data.place.streamId,
      isGuestThread: data.about.isGuest,
      threadDocuments: data.content?.documents,
      threadContacts: canViewContacts ? data.contacts?.list : NOTHING,
      relations: canViewRelations ? data.relations?.list : undefined,
    };
  });
  return { ...names, threadRelations: useMemo(() => toRelationItems(relations), [relations]) };
}
