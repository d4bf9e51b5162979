import { attachmentPreviewLabel } from "@/entities/messages/preview";
import { systemPreviewLine } from "@/entities/messages/systemTexts";
import type { StreamThreadItem, ThreadRowCall } from "@/entities/streams/threadRows";
import { teamMembersStore } from "@/entities/team-overview/membersStore";
import { UNTITLED_TITLE } from "@/shared/lib/format/names";
import { translate } from "@/shared/lib/i18n/translate";
import { withoutAbsent } from "@/shared/lib/wire/fields";
import type { ThreadRowData } from "./ThreadRow";

/** What a stream's list says of a chat; what is unread and pinned is known elsewhere. */
export function toThreadRow(thread: StreamThreadItem) {
  const { id, title, lastMessage: last, activeCall } = thread;
  const author = last?.author?.userName || last?.author?.agentName || undefined;
  const line = systemPreviewLine(last?.type, last?.text, author);
  return withoutAbsent({
    id,
    title: title || translate(UNTITLED_TITLE),
    lastAuthor: author,
    lastMessage: line.text || (attachmentPreviewLabel(last?.attachments, last?.sticker) ?? undefined),
    lastMessageWithAuthor: line.withAuthor,
    lastTime: lastActivityOf(thread),
    callParticipants: callParticipantsOf(activeCall),
  });
}

export const lastActivityOf = ({ lastMessage, updatedAt, createdAt }: StreamThreadItem) =>
  lastMessage?.createdAt ?? updatedAt ?? createdAt;

/** Absent while nobody is in a call. Ids are unique only within a kind. */
export function callParticipantsOf(
  call: ThreadRowCall | null | undefined,
): ThreadRowData["callParticipants"] {
  if (!call) return undefined;
  const { getAvatarUrl } = teamMembersStore.getState();
  const participants = [
    ...call.users.map(({ id, name }) => ({ id: `user:${id}`, name, avatarUrl: getAvatarUrl(id) })),
    ...call.agents.map(({ id, name }) => ({ id: `agent:${id}`, name })),
    ...call.channels.map(({ id, name }) => ({ id: `channel:${id}`, name })),
  ];
  return participants.length > 0 ? participants : undefined;
}
