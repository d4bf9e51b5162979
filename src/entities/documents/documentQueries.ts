import type { UseQueryResult } from "@tanstack/react-query";
import { useTypedQuery } from "@/shared/lib/query/useTypedQuery";
import { getThreadDocument, getThreadDocumentHistory } from "./api";
import { threadDocumentsCache } from "./cache";
import type { DocumentPlace } from "./listApi";
import type { DocumentRecord, DocumentVersion } from "./records";

type PlaceInTeam = DocumentPlace & { teamId: string };

/** With its text, for as long as something shows it. */
export function useDocumentQuery(
  { teamId, ...place }: PlaceInTeam,
  documentId: string | null,
  { enabled = true } = {},
): UseQueryResult<DocumentRecord> {
  return useTypedQuery<DocumentRecord>("docs-v2", {
    queryKey: threadDocumentsCache.keys.document({ teamId, ...place }, documentId ?? ""),
    queryFn: ({ signal }) => getThreadDocument(teamId, place, documentId ?? "", { signal }),
    enabled: enabled && documentId !== null,
  });
}

/** The newest version comes first. */
export function useDocumentHistoryQuery(
  { teamId, ...place }: PlaceInTeam,
  documentId: string,
): UseQueryResult<DocumentVersion[]> {
  return useTypedQuery<DocumentVersion[]>("document-history", {
    queryKey: threadDocumentsCache.keys.documentHistory({ teamId, ...place }, documentId),
    queryFn: ({ signal }) => getThreadDocumentHistory(teamId, place, documentId, { signal }),
  });
}
