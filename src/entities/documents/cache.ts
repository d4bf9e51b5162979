import type { QueryClient } from "@tanstack/react-query";
import { setQueryDataKeepingUpdatedAt } from "@/shared/lib/query/cacheAccess";
import { invalidateThrottled } from "@/shared/lib/query/throttledInvalidation";
import { asNumber, asRecord, isPlainRecord, type WireRecord } from "@/shared/lib/wire/fields";
import { toThreadId } from "@/shared/lib/wire/ids";
import { normalizeWireId, wireIdsEqual } from "@/shared/lib/wire/wireId";

type Id = string;

interface ThreadKey {
  teamId: string;
  threadId: Id;
}

interface ThrottleOptions {
  throttle?: "short" | "long";
}

const keys = {
  documents: ({ teamId, threadId }: ThreadKey) => ["thread-documents", teamId, toThreadId(threadId)] as const,
  documentHistory: ({ teamId, threadId }: ThreadKey, documentId: Id) =>
    ["document-history", teamId, toThreadId(threadId), normalizeWireId(documentId)] as const,
};

/** The documents of a chat: a list, or an answer that holds one. */
function patchList(
  client: QueryClient,
  thread: ThreadKey,
  change: (documents: unknown[]) => unknown[] | null,
): void {
  const queryKey = keys.documents(thread);
  const update = (cached: unknown): unknown => {
    if (Array.isArray(cached)) return change(cached) ?? undefined;
    const documents = asRecord(cached)?.documents;
    const next = Array.isArray(documents) ? change(documents) : null;
    return next ? { ...asRecord(cached), documents: next } : undefined;
  };
  setQueryDataKeepingUpdatedAt<unknown>(client, queryKey, update, { preserveUpdatedAt: true });
}

const isDocument = (document: unknown, id: unknown): document is WireRecord =>
  isPlainRecord(document) && wireIdsEqual(document.id, id);

/** What a chat knows of its documents. Other entities reach it through `threadDetailsCache`. */
export const threadDocumentsCache = {
  keys,

  applyDocumentsUpdate: (client: QueryClient, thread: ThreadKey, documents: unknown) =>
    void client.setQueryData(keys.documents(thread), documents),

  applyDocumentPatch: (client: QueryClient, thread: ThreadKey, documentId: Id, patch: WireRecord) =>
    patchList(client, thread, (documents) =>
      documents.some((document) => isDocument(document, documentId))
        ? documents.map((document) =>
            isDocument(document, documentId) ? { ...document, ...patch } : document,
          )
        : null,
    ),

  /** A new one is put where the order of the list wants it. */
  upsertDocument(client: QueryClient, thread: ThreadKey, document: WireRecord & { id: Id }): void {
    patchList(client, thread, (documents) => {
      if (documents.some((known) => isDocument(known, document.id))) {
        return documents.map((known) => (isDocument(known, document.id) ? { ...known, ...document } : known));
      }
      const first = asNumber(asRecord(documents[0])?.created_date);
      const last = asNumber(asRecord(documents.at(-1))?.created_date);
      const isNewestFirst = first !== null && last !== null && first > last;
      return isNewestFirst ? [document, ...documents] : [...documents, document];
    });
  },

  removeDocument(client: QueryClient, thread: ThreadKey, documentId: Id): void {
    patchList(client, thread, (documents) => {
      const kept = documents.filter((document) => !isDocument(document, documentId));
      return kept.length < documents.length ? kept : null;
    });
    client.removeQueries({ queryKey: keys.documentHistory(thread, documentId) });
  },

  invalidateDocuments: (client: QueryClient, thread: ThreadKey, options?: ThrottleOptions) =>
    invalidateThrottled(client, keys.documents(thread), options),
  invalidateDocumentHistory: (
    client: QueryClient,
    thread: ThreadKey,
    documentId: Id,
    options?: ThrottleOptions,
  ) => invalidateThrottled(client, keys.documentHistory(thread, documentId), options),
};
