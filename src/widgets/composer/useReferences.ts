import { useMemo } from "react";
import { useImposedPermissions } from "@/features/conversation/ThreadPermissionsProvider";
import { type ThreadData, useThreadData } from "@/features/conversation/threadData";
import { toRelationItems } from "./relationItems";

const NOTHING: never[] = [];

/** Undefined while they load. Not every conversation has any, and loading them may fail. */
const knownRelations = ({ relations }: ThreadData) =>
  relations?.isLoading ? undefined : (relations?.list ?? NOTHING);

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
      relations: canViewRelations ? knownRelations(data) : NOTHING,
    };
  });
  return { ...names, threadRelations: useMemo(() => toRelationItems(relations), [relations]) };
}
