import { readListPage } from "@/shared/lib/http/readListPage";
import { requestTeam } from "@/shared/lib/session/requestTeam";
import { asRecord, parseList } from "@/shared/lib/wire/fields";
import { type DocumentPlace, documentsPath } from "./listApi";
import {
  type DocumentRecord,
  type DocumentVersion,
  normalizeDocumentRecord,
  parseDocumentVersion,
} from "./records";

interface RequestOptions {
  signal?: AbortSignal;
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

const documentPath = (teamId: string, place: DocumentPlace, documentId: string) =>
  `${documentsPath(teamId, place)}/${encodeURIComponent(documentId)}`;
