import { callSettingFields } from "@/entities/call-settings/records";
import type { LastMessage } from "@/entities/conversations/applyNews";
import { readMessageAuthor } from "@/entities/messages/author";
import { parseCardButtons, parseOutsideContent } from "@/entities/messages/outsideContent";
import { bridgeMessagePreviewText, htmlToPlainText } from "@/entities/messages/outsideText";
import { parseThreadMessage, type ThreadMessage } from "@/entities/messages/records";
import { count, readMutedUntil } from "@/entities/team-overview/conversationState";
import { teamRosterMentionLookup } from "@/entities/team-overview/membersStore";
import { readMemberRole } from "@/entities/team-overview/records";
import { toEpochMs, toTimestampMs } from "@/shared/lib/time";
import {
  asFilledText,
  asNonBlankText,
  asRecord,
  asText,
  parseList,
  toIdString,
  type WireRecord,
} from "@/shared/lib/wire/fields";
import {
  exactId,
  filledText,
  flag,
  id,
  kind,
  listOf,
  type Parsed,
  record,
  text,
  url,
  whole,
} from "@/shared/lib/wire/record";

const role = kind(readMemberRole);

/** Whether the app behind a bridge stands still. Then nothing reaches the outside. */
export type BridgeStop = Parsed<typeof parseInstallationState>;
const whenStopped = (name: string) =>
  whole((wire) => (wire.is_stopped === true ? asFilledText(wire[name]) : null));
export const parseInstallationState = record({
  isStopped: flag("is_stopped"),
  stoppedBy: whenStopped("stopped_by"),
  stopReason: whenStopped("stop_reason"),
});

export type BridgeMember = Parsed<typeof parseMember>;
const parseMember = record({
  id: id("id"),
  role: role("role").or("USER"),
  name: filledText("name").optional,
});

/** A workspace's way to people outside: a mailbox, a messenger, a telephone line. */
export type Bridge = Parsed<typeof parseBridge>;
export const parseBridge = record({
  id: id("id"),
  name: text("name").optional,
  description: text("description").nullable,
  /** There, even as null, where members can be added and removed one by one. */
  avatarUrl: url("avatar_url").nullable,
  /** The installation of the app that opened it. */
  appId: id("app_id").nullable,
  /** The viewer's. */
  role: role("role").nullable,
  /** "CALLS", "REPLIES". */
  capabilities: listOf(asText)("capabilities").optional,
  installation: kind(parseInstallationState)("installation").optional,
  users: listOf(parseMember)("users").optional,
  digitalUsers: listOf(parseMember)("digital_users").optional,
  mutedUntil: whole(({ notifications }) => readMutedUntil(notifications)).optional,
  isCallRecording: flag("is_call_recording").optional,
  ...callSettingFields,
});

export const hasMemberOperations = (bridge: Bridge): boolean => "avatarUrl" in bridge;

// --- messages ---

/** Epoch ms. `timestamp` may also be written as digits. */
function sentAt({ created_date, timestamp }: WireRecord): number | null {
  const created = toTimestampMs(created_date);
  return created !== null && created > 0 ? created : toEpochMs(Number(timestamp));
}

const isFormat = (type: unknown) => /^(?:text|html|markdown)$/i.test(asText(type)?.trim() ?? "");

/** Bridges name people without their ids: by these two readers would be one. */
const knownByName = (people: unknown) =>
  parseList(people, asRecord).map((person) => ({ user_id: person.user_name, ...person }));

/** An app may write in the name of whoever has asked it, who hasn't written that himself. */
const writerOf = (author: WireRecord | null) =>
  author && { ...author, user_id: author.digital_user_id ?? author.user_id };

/** The same record as everywhere, from how bridges word it. `threadId`: see `outsideDialogKey`. */
export function parseBridgeMessage(value: unknown, threadId: string): ThreadMessage | null {
  const wire = asRecord(value);
  const outside = parseOutsideContent(wire);
  if (!wire || !outside) return null;
  const { type } = wire;
  const message = parseThreadMessage(
    {
      ...wire,
      text: asText(wire.value) ?? wire.text,
      type: isFormat(type) ? "message" : type,
      created_date: sentAt(wire),
      author: writerOf(asRecord(wire.author)),
      // Files are kept by their ids, and not every bridge gives them some.
      attachments: parseList(wire.attachments, asRecord).map((file, index) => ({
        id: `${wire.id}:${index}`,
        ...file,
      })),
      reactions: knownByName(wire.reactions),
      reads: knownByName(wire.reads),
    },
    threadId,
  );
  if (!message) return null;
  // Whoever is outside may have no name.
  const { name: authorName } = readMessageAuthor(wire.author);
  const { text } = message;
  if (outside.format !== "HTML" || !text) return { ...message, authorName, outside };
  return { ...message, authorName, text: htmlToPlainText(text), outside: { ...outside, html: text } };
}

const MAX_PREVIEW = 300;

/** A letter can outweigh all chats together, so lists keep only the beginning of its words. */
function parseLastMessage(value: unknown): LastMessage | null {
  const wire = asRecord(value);
  const message = parseBridgeMessage(wire, "");
  if (!wire || !message) return null;
  const preview = bridgeMessagePreviewText(message, teamRosterMentionLookup);
  return {
    id: message.id,
    text: preview.slice(0, MAX_PREVIEW),
    at: sentAt(wire) ?? 0,
    authorId: message.authorId || null,
    readerIds: [],
  };
}

// --- dialogs ---

/** Not every bridge has pictures of its dialogs: then that of whoever has written last from outside. */
function peerPicture(lastMessage: unknown): string | undefined {
  const author = asRecord(asRecord(lastMessage)?.author);
  return author?.kind === "bridge_user" ? url("avatar_url").take(author) : undefined;
}

const parseMailSummary = record({
  subject: filledText("subject").orNull,
  folder: filledText("folder").orNull,
});

/** One conversation of a bridge with somebody outside. */
export type BridgeDialog = Parsed<typeof parseBridgeDialog>;
export const parseBridgeDialog = record({
  /** The dialog's id outside, where the letter case counts. */
  id: exactId("id"),
  title: whole(
    (wire) => asNonBlankText(wire.title) ?? asNonBlankText(wire.name) ?? toIdString(wire.id) ?? undefined,
  ),
  avatarUrl: whole((wire) => url("icon").take(wire) ?? peerPicture(wire.last_message)).orNull,
  /** As the service told it with the list. What is unread now: see `useCountedDialogs`. */
  answeredUnread: count("my_unread_messages_count", "unread_messages_count").or(0),
  last: kind(parseLastMessage)("last_message").orNull,
  /** The thread that mirrors it. Null: none yet; absent: there can't be one. */
  threadId: id("platform_thread_id").nullable,
  /** Only letters have it. */
  mail: whole((wire) => parseMailSummary(asRecord(wire.custom_data)?.mail)),
  buttons: whole((wire) => parseCardButtons(wire.custom_data)),
});
