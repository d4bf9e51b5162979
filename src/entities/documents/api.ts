import { type ThreadResource, threadResourcePath } from "@/shared/lib/addresses/threadPaths";
import { readListPage, rejectUnrecognisedAnswer } from "@/shared/lib/http/readListPage";
import { requestTeam } from "@/shared/lib/session/requestTeam";
import { asRecord, parseList } from "@/shared/lib/wire/fields";
import {
  type DocumentRecord,
  type DocumentVersion,
  normalizeDocumentRecord,
  parseDocumentVersion,
} from "./records";

/** The chat that a document belongs to. */
export interface DocumentPlace {
  threadId: string;
  resource?: ThreadResource;
  streamId?: string | null;
}

interface RequestOptions {
  signal?: AbortSignal;
}

export interface DocumentListQuery {
  limit?: number;
  /** Only for the first page; the service says where the next one begins. */
  skip?: number;
}

const MAX_PAGES = 10;

/** All documents of a chat. */
export async function getThreadDocuments(
  teamId: string,
  place: DocumentPlace,
  { limit, skip }: DocumentListQuery = {},
  options?: RequestOptions,
): Promise<DocumentRecord[]> {
  const documents: DocumentRecord[] = [];
  let cursor: string | null = null;
  for (let page = 0; page < MAX_PAGES; page++) {
    const query = new URLSearchParams();
    if (limit !== undefined) query.set("limit", String(limit));
    if (cursor) query.set("cursor", cursor);
    else if (skip !== undefined) query.set("skip", String(skip));
    const url = documentsPath(teamId, place) + (query.size ? `?${query}` : "");
    const answer = await requestTeam(teamId, url, options);
    const { items, nextCursor, data } = readListPage(answer, ["documents"]);
    const isList = [data.items, data.documents, asRecord(answer)?.documents].some(Array.isArray);
    if (!isList) rejectUnrecognisedAnswer(answer, url);
    documents.push(...parseList(items, normalizeDocumentRecord));
    cursor = nextCursor;
    if (!cursor) break;
  }
  return documents;
}

export async function getThreadDocument(
  teamId: string,
  place: DocumentPlace,
  documentId: string,
  options?: RequestOptions,
): Promise<DocumentRecord> {
  return readDocument(await requestTeam(teamId, documentPath(teamId, place, documentId), options));
}

export async function createThreadDocument(
  teamId: string,
  place: DocumentPlace,
  { title, text, files = [] }: { title: string; text: string; files?: File[] },
): Promise<DocumentRecord> {
  const form = new FormData();
  form.append("title", title);
  form.append("text", text);
  const attachments = files.map((file, index) => {
    form.append(`file${index}`, file);
    return { type: "FILE", file: `file${index}` };
  });
  if (files.length > 0) form.append("attachments", JSON.stringify(attachments));
  const body = files.length > 0 ? form : { title, text };
  return readDocument(await requestTeam(teamId, documentsPath(teamId, place), { method: "POST", body }));
}

/** What isn't named stays as it is. */
export async function updateThreadDocument(
  teamId: string,
  place: DocumentPlace,
  documentId: string,
  changes: { title?: string; text?: string },
): Promise<DocumentRecord> {
  const url = documentPath(teamId, place, documentId);
  return readDocument(await requestTeam(teamId, url, { method: "PATCH", body: changes }));
}

export async function deleteThreadDocument(
  teamId: string,
  place: DocumentPlace,
  documentId: string,
  options?: RequestOptions,
): Promise<void> {
  await requestTeam(teamId, documentPath(teamId, place, documentId), { ...options, method: "DELETE" });
}

/** The newest version comes first. */
export async function getThreadDocumentHistory(
  teamId: string,
  place: DocumentPlace,
  documentId: string,
  options?: RequestOptions,
): Promise<DocumentVersion[]> {
  const answer = await requestTeam(teamId, `${documentPath(teamId, place, documentId)}/history`, options);
  return parseList(readListPage(answer, ["history"]).items, parseDocumentVersion);
}

function readDocument(answer: unknown): DocumentRecord {
  const document = normalizeDocumentRecord(asRecord(answer)?.data);
  if (!document) throw new Error("Сервер не вернул тело документа");
  return document;
}

const documentsPath = (teamId: string, { threadId, ...place }: DocumentPlace) =>
  `${threadResourcePath(teamId, threadId, place)}/documents`;

const documentPath = (teamId: string, place: DocumentPlace, documentId: string) =>
  `${documentsPath(teamId, place)}/${encodeURIComponent(documentId)}`;
