import type { AttachmentFileInfo } from "@/entities/attachments/kinds";
import { isDigitalUserActionMessage } from "@/entities/messages/cardBlocks";
import { listedPlainText, type MentionNameResolver, oneLine } from "@/entities/messages/plainText";
import { attachmentSummaryText } from "@/entities/messages/preview";
import { previewAuthorName } from "@/entities/messages/records";
import { localizeSystemEventLine } from "@/entities/messages/systemTexts";
import { mentionsAnyUser, mentionsEveryone } from "@/entities/messages/text";
import { translate } from "@/shared/lib/i18n/translate";
import { afterLabel } from "@/shared/lib/text/direction";
import { asRecord, asText, parseList } from "@/shared/lib/wire/fields";
import type { AnyPersonId, MemberId } from "@/shared/lib/wire/ids";
import { teamRosterMentionLookup } from "./membersStore";

/** What a preview needs of a message. A `ThreadMessage` is one. */
export interface PreviewMessage {
  text: string | null;
  type?: string | null;
  authorName?: string | null;
  attachments?: readonly unknown[];
  sticker?: unknown;
  /** Epoch ms. */
  createdAt: number | null;
  sequence?: number | null;
  deleted?: boolean;
}

/** The last message as lists of chats carry it. */
interface ListedMessage
  extends Pick<PreviewMessage, "text" | "type" | "attachments" | "sticker" | "sequence"> {
  createdAt?: number | null;
  author?: { userName?: string | null; agentName?: string | null } | null;
}

export function toPreviewMessage({ author, createdAt, ...message }: ListedMessage): PreviewMessage {
  return {
    ...message,
    authorName: author?.userName || author?.agentName,
    createdAt: createdAt ?? null,
  };
}

interface PreviewOptions {
  /** Stands for a message of which nothing can be named. */
  withoutText?: string;
  resolveName?: MentionNameResolver;
}

/** "Анна: Отправила договор". */
export function messagePreviewLine(
  { text, type, authorName, attachments, sticker }: PreviewMessage,
  { withoutText = translate("Вложение"), resolveName = teamRosterMentionLookup }: PreviewOptions = {},
): string {
  const author = previewAuthorName({ type, authorName });
  // What a field holds may be an address, which other lines leave out.
  const isField = type === "thread_custom_field_updated";
  const visible = isField ? oneLine(text ?? "") : listedPlainText(text ?? "", resolveName);
  if (visible) return localizeSystemEventLine(type, visible, author);
  const body = attachmentSummaryText(parseList(attachments, parseFile), type, sticker) ?? withoutText;
  return author && body ? afterLabel(author, body) : body;
}

function parseFile(data: unknown): AttachmentFileInfo | null {
  const wire = asRecord(data);
  return (
    wire && { type: asText(wire.type) ?? "", name: asText(wire.name), extension: asText(wire.extension) }
  );
}

/** The newest message that a list may show. */
export function pickLatestPreviewMessage<Message extends PreviewMessage>(
  messages: readonly Message[],
): Message | undefined {
  return messages.filter(showsLine).sort(newestFirst)[0];
}

/** Whether one of the unread messages, which are the newest after the viewer's own last one, calls the viewer. */
export function hasUnreadMention(
  messages: readonly (PreviewMessage & { authorId: MemberId })[],
  unreadCount: number,
  viewerIds: readonly (AnyPersonId | null | undefined)[],
): boolean {
  const newest = messages.filter(({ deleted }) => !deleted).sort(newestFirst);
  const ownIndex = newest.findIndex(({ authorId }) => authorId && viewerIds.includes(authorId));
  const received = ownIndex < 0 ? newest : newest.slice(0, ownIndex);
  return received
    .slice(0, Math.max(0, unreadCount))
    .some(({ text }) => text && (mentionsAnyUser(text, viewerIds) || mentionsEveryone(text)));
}

/** Whether a list may show it. */
export function showsLine({ deleted, type, text, attachments, sticker }: PreviewMessage): boolean {
  if (deleted || isDigitalUserActionMessage(type, text ?? "")) return false;
  return Boolean(text?.trim() || attachments?.length || sticker);
}

function newestFirst(a: PreviewMessage, b: PreviewMessage): number {
  return (b.sequence ?? 0) - (a.sequence ?? 0) || (b.createdAt ?? 0) - (a.createdAt ?? 0);
}
