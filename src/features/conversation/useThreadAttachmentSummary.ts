import { useMemo } from "react";
import type { ThreadMessage } from "@/entities/messages/records";
import { mergeAttachmentDimensions } from "./sharedContent";
import {
  type AttachmentView,
  type ThreadSharedContent,
  useThreadData,
  useThreadPermissions,
} from "./threadData";

/** The files of a conversation by kind. Kinds that the viewer may not see are empty. */
interface AttachmentSummary extends Omit<ThreadSharedContent, "documents"> {
  documents: AttachmentView[];
}

const NOTHING: never[] = [];
const NOTHING_LISTED: Partial<ThreadSharedContent> = {};

/** All that was shared in the conversation. What it doesn't list itself is made from its messages. */
export function useThreadAttachmentSummary(): AttachmentSummary {
  const permissions = useThreadPermissions();
  const listed = useThreadData(({ content }) => content ?? NOTHING_LISTED);
  // Most messages bring no file, and change none of these.
  const documents = useThreadData(({ messages }) => attachmentsOf(messages.list).document);
  const links = useThreadData(({ messages }) => attachmentsOf(messages.list).link);
  const sentMedia = useThreadData(({ messages }) => attachmentsOf(messages.list).media);
  const sentFiles = useThreadData(({ messages }) => attachmentsOf(messages.list).file);
  const media = useMemo(() => mergeAttachmentDimensions(listed.media, sentMedia), [listed.media, sentMedia]);
  const files = useMemo(() => mergeAttachmentDimensions(listed.files, sentFiles), [listed.files, sentFiles]);
  return {
    documents: permissions.canViewDocuments ? (listed.documents ?? documents) : NOTHING,
    media: permissions.canViewMedia ? media : NOTHING,
    files: permissions.canViewFiles ? files : NOTHING,
    links: permissions.canViewLinks ? (listed.links ?? links) : NOTHING,
    tags: permissions.canViewTags ? (listed.tags ?? NOTHING) : NOTHING,
  };
}

type Kind = "document" | "file" | "media" | "link";

const known = new WeakMap<readonly ThreadMessage[], Record<Kind, AttachmentView[]>>();

function attachmentsOf(messages: readonly ThreadMessage[]): Record<Kind, AttachmentView[]> {
  const found = known.get(messages) ?? collectAttachments(messages);
  known.set(messages, found);
  return found;
}

const stamped = new WeakMap<ThreadMessage, AttachmentView[]>();

function withOrigin(message: ThreadMessage): AttachmentView[] {
  const views =
    stamped.get(message) ?? message.attachments.map((view) => ({ fromMessageId: message.id, ...view }));
  stamped.set(message, views);
  return views;
}

/** Lists each thing once, with the first message that brought it. */
export function collectAttachments(messages: readonly ThreadMessage[]): Record<Kind, AttachmentView[]> {
  const found: Record<Kind, Map<string, AttachmentView>> = {
    document: new Map(),
    file: new Map(),
    media: new Map(),
    link: new Map(),
  };
  for (const view of messages.flatMap(withOrigin)) {
    const { id, type } = view;
    if (Object.hasOwn(found, type) && !found[type as Kind].has(id)) found[type as Kind].set(id, view);
  }
  const { document, file, media, link } = found;
  return {
    document: [...document.values()],
    file: [...file.values()],
    media: [...media.values()],
    link: [...link.values()],
  };
}
