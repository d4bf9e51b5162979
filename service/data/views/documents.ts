import type { AuthorRef, Document, Json } from "../records.ts";
import type { World } from "../world.ts";
import { attachmentView } from "./messages.ts";
import { authorName } from "./people.ts";

const writerView = (world: World, author: AuthorRef | undefined): Json | null =>
  author
    ? {
        kind: author.kind,
        id: author.id,
        name: authorName(world, author),
        avatar_url: world.people.get(author.id)?.avatarUrl ?? null,
      }
    : null;

export function documentView(world: World, document: Document): Json {
  const [first, last] = [document.versions[0], document.versions.at(-1)];
  return {
    id: document.id,
    title: last?.title ?? "",
    text: last?.text ?? "",
    created_date: first?.at ?? 0,
    updated_date: last?.at ?? 0,
    attachments: document.attachments.map(attachmentView),
    author_created: writerView(world, first?.author),
    author_last_updated: writerView(world, last?.author),
  };
}

/** Newest first. */
export const historyView = (world: World, document: Document): Json[] =>
  document.versions.toReversed().map(({ title, text, at, author }) => ({
    title,
    text,
    created_date: at,
    author: writerView(world, author),
  }));
