import { useQueries } from "@tanstack/react-query";
import { useMemo } from "react";
import { threadDocumentsCache } from "@/entities/documents/cache";
import { getThreadDocuments } from "@/entities/documents/listApi";
import type { DocumentRecord } from "@/entities/documents/records";
import type { ThreadMessage } from "@/entities/messages/records";
import { type AttachmentView, useThreadData } from "@/features/conversation/threadData";
import { useSame } from "@/shared/lib/react/useSame";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { documentOwnerThreadIds } from "./documentOwners";

type Names = ReadonlyMap<string, string>;

interface DocumentNamesInputs {
  teamId: string | null;
  threadId: string;
  /** Other messages than those of the conversation. */
  listed: readonly ThreadMessage[] | undefined;
  /** Of this conversation. */
  documents: readonly AttachmentView[];
  canViewDocuments: boolean;
}

/** The names of the documents that the messages mention, by the chat that they belong to. */
export function useDocumentNames({
  teamId,
  threadId,
  listed,
  documents,
  canViewDocuments,
}: DocumentNamesInputs): ReadonlyMap<string, Names> {
  const own = normalizeWireId(threadId) ?? threadId;
  const owners = useThreadData(({ messages }) =>
    documentOwnerThreadIds(listed ?? messages.list, threadId).filter((id) => id !== own),
  );
  const names = useSame(
    useQueries({
      queries: owners.map((owner) => ({
        queryKey: threadDocumentsCache.keys.documents({ teamId: teamId ?? "no-team", threadId: owner }),
        queryFn: ({ signal }: { signal: AbortSignal }) =>
          getThreadDocuments(teamId ?? "", { threadId: owner }, {}, { signal }),
        select: readNames,
        enabled: teamId !== null && canViewDocuments,
      })),
      combine: dataOfEach,
    }),
  );
  return useMemo(() => {
    const ownNames = new Map(documents.flatMap(({ id, name }) => (name?.trim() ? [[id, name]] : [])));
    const entries = owners.map((owner, index) => [owner, names[index] ?? NO_NAMES] as const);
    return new Map<string, Names>([...entries, [own, ownNames]]);
  }, [documents, owners, names, own]);
}

const NO_NAMES: Names = new Map();

const dataOfEach = (results: { data: Names | undefined }[]) => results.map(({ data }) => data);

const readNames = (documents: DocumentRecord[]): Names =>
  new Map(documents.flatMap(({ id, title }) => (title.trim() ? [[id, title]] : [])));
