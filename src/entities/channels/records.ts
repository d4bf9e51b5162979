import { parseThreadMessage, type ThreadMessage } from "@/entities/messages/records";
import { getApiTarget } from "@/shared/config/apiBase";
import { parseLocalizedTexts } from "@/shared/lib/i18n/localizedTexts";
import { translate } from "@/shared/lib/i18n/translate";
import { normalizeTimestampToMs } from "@/shared/lib/time";
import {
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
import { normalizeWireId } from "@/shared/lib/wire/wireId";

const ids = listOf(normalizeWireId);
const idsInside = listOf((value) => normalizeWireId(asRecord(value)?.id));

/** A workspace's way to people outside, where it has no bridges: a site's chat, a telephone line. */
export type Channel = Parsed<typeof parseChannel>;
export const parseChannel = record({
  id: id("id"),
  name: text("name").or(""),
  description: text("description").or(""),
  /** What kind of channel the catalog calls it. */
  kindId: exactId("channel_global_id").or(""),
  /** Who uses it; nobody at all: everybody does. */
  userIds: ids("user_ids").or([]),
  agentIds: ids("agent_ids").or([]),
  adminIds: idsInside("user_admins").or([]),
  canEdit: flag("can_edit").optional,
  /** Where its connection is set up, on a site of its own. */
  settingUrl: filledText("setting_url").orNull,
});

/** Older services don't say it of everybody who may. */
export const canEditChannel = ({ canEdit }: Pick<Channel, "canEdit">): boolean =>
  getApiTarget().kind === "fixed" ? canEdit === true : canEdit !== false;

const localized = kind(parseLocalizedTexts);

/** What can be connected. */
export type ChannelKind = Parsed<typeof parseChannelKind>;
export const parseChannelKind = record({
  id: exactId("id"),
  name: localized("name").orNull,
  description: localized("description").orNull,
});

/** What is sent without a time has just happened. */
const sentAt = (wire: WireRecord, ...names: string[]) => {
  const times = names.map((name) => normalizeTimestampToMs(wire[name]));
  return times.find((time) => time !== null) ?? Date.now();
};

const parseLastMessage = record({
  text: text("text").or(""),
  at: whole((wire) => sentAt(wire, "created_date")),
  authorName: whole(({ author }) => asNonBlankText(asRecord(author)?.user_name)).orNull,
  authorAvatarUrl: whole(({ author }) => url("avatar_url").take(asRecord(author) ?? {})).orNull,
});

/** What one contact and the channel have said to each other, as lists show it. */
export type ChannelChat = Parsed<typeof parseChannelChat>;
export const parseChannelChat = record({
  /** The chat's id outside, where the letter case counts. */
  id: exactId("id"),
  /** The thread of the workspace in which its calls are answered. */
  linkedThreadId: id("linked_thread_id").orNull,
  title: text("title").or(""),
  last: kind(parseLastMessage)("last_message").orNull,
});

/** Who writes for the channel, whichever member of the workspace it is. */
export const channelAuthorId = (channelId: string) => `channel:${channelId}`;

/** The same record as everywhere, from how channels word it. `threadId`: see `channelDialogKey`. */
export function parseChannelMessage(value: unknown, threadId: string): ThreadMessage | null {
  const wire = asRecord(value);
  const messageId = toIdString(wire?.id);
  if (!wire || !messageId) return null;
  const author = asRecord(wire.author);
  const attachments = parseList(wire.attachments, asRecord).map((attachment, index) => ({
    ...attachment,
    // Attachments come without ids, and are kept by them.
    id: `${messageId}:${index}`,
    type: /^image$/i.test(asText(attachment.type) ?? "") ? "media" : attachment.type,
  }));
  return parseThreadMessage(
    {
      id: messageId,
      text: asText(wire.text) ?? wire.value,
      author: {
        // Nobody here is a member of the workspace: whoever answers does so in the channel's name.
        kind: "bridge_user",
        id: toIdString(author?.user_id) ?? "system",
        name: asNonBlankText(author?.user_name) ?? translate("Система"),
        avatar_url: author?.avatar_url,
      },
      created_date: sentAt(wire, "timestamp", "created_date", "inserted_at", "updated_at"),
      replied_message_id: wire.replied_message_id,
      attachments,
      reads: wire.reads,
    },
    threadId,
  );
}
