import { Refusal } from "../../server/route.ts";
import { newId } from "../ids.ts";
import type { Attachment, AuthorRef, Document, Thread } from "../records.ts";
import { announceThread } from "../topics.ts";
import { documentView } from "../views/documents.ts";
import type { World } from "../world.ts";
import { writeEvent } from "./threadEvents.ts";

const tell = (world: World, thread: Thread, event: string, document: Document) =>
  announceThread(world, thread, event, { thread_id: thread.id, document: documentView(world, document) });

const userRef = (id: string): AuthorRef => ({ kind: "user", id });

export function createDocument(
  world: World,
  thread: Thread,
  userId: string,
  input: { title: string; text: string; attachments: Attachment[] },
): Document {
  const { title, text, attachments } = input;
  const document: Document = {
    id: newId(),
    versions: [{ title, text, at: world.clock.now(), author: userRef(userId) }],
    attachments,
  };
  thread.documents.push(document);
  tell(world, thread, "thread_document_added", document);
  if (thread.type === "STREAM_THREAD") {
    writeEvent(world, thread, userId, "thread_document_added", `Документ прикреплён: ${title}`);
  }
  return document;
}

export function changeDocument(
  world: World,
  thread: Thread,
  userId: string,
  document: Document,
  change: { title: string | null; text: string | null },
): void {
  const last = document.versions.at(-1);
  if (!last) throw new Refusal(404, "DOCUMENT_NOT_FOUND");
  const [title, text] = [change.title ?? last.title, change.text ?? last.text];
  if (title === last.title && text === last.text) return;
  document.versions.push({ title, text, at: world.clock.now(), author: userRef(userId) });
  tell(world, thread, "thread_document_updated", document);
}

export function deleteDocument(world: World, thread: Thread, userId: string, document: Document): void {
  thread.documents = thread.documents.filter((other) => other !== document);
  tell(world, thread, "thread_document_removed", document);
  if (thread.type === "STREAM_THREAD") {
    const title = document.versions.at(-1)?.title ?? "";
    writeEvent(world, thread, userId, "thread_document_removed", `Документ удалён: ${title}`);
  }
}
