import { type UseQueryResult, useQuery } from "@tanstack/react-query";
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
  return useQuery<DocumentRecord>({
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
  return useQuery<DocumentVersion[]>({
    queryKey: threadDocumentsCache.keys.documentHistory({ teamId, ...place }, documentId),
    queryFn: ({ signal }) => getThreadDocumentHistory(teamId, place, documentId, { signal }),
  });
}
