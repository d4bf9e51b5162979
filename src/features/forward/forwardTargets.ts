import type { Chat } from "@/entities/chats/records";
import { chatKindLabel, isDirectChat } from "@/entities/team-overview/peers";
import type { PeerRef, TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { UNTITLED_TITLE, USER_FALLBACK_NAME } from "@/shared/lib/format/names";
import { translate } from "@/shared/lib/i18n/translate";
import { matchesSearchText } from "@/shared/lib/text/matchesSearchText";
import { normalizeWireId } from "@/shared/lib/wire/wireId";

/** A conversation that can be sent to. */
export type ForwardTarget =
  | { kind: "stream-thread"; threadId: string; streamId: string; title: string; sourceLabel: string }
  | {
      kind: "chat";
      threadId: string;
      title: string;
      sourceLabel: string;
      avatarUrl: string | null;
      isGroup: boolean;
    };

/** A stream, which opens as a folder of its chats. */
export interface ForwardContainer {
  kind: "stream";
  id: string;
  title: string;
}

export const pickerEntryKey = ({ kind, id }: { kind: string; id: string }) => `${kind}:${id}`;

/** Whatever is remembered of a target is kept under it. */
export function forwardTargetKey({ kind, threadId }: Pick<ForwardTarget, "kind" | "threadId">): string {
  return `${kind === "chat" ? "chat" : "s"}:${normalizeWireId(threadId) ?? threadId}`;
}

interface ForwardChatEntry {
  id: string;
  title: string;
  type: string;
  avatarUrl: string | null;
  activityTs: number;
  peer?: PeerRef | null;
}

const FORWARDABLE_CHAT_TYPES: readonly string[] = ["PERSONAL_CHAT", "GROUP_CHAT"];

/** The chats of both lists, each once, those with the latest activity first. */
export function listForwardChats(
  overview: Pick<TeamOverviewSnapshot, "chats"> | undefined,
  listed: readonly Chat[] = [],
): ForwardTarget[] {
  const listedById = new Map(listed.map((chat) => [chat.id, chat]));
  const entries = new Map<string, ForwardChatEntry>();
  for (const { id, name, type, avatarUrl = null, peer } of overview?.chats ?? []) {
    const known = listedById.get(id);
    const activityTs = known?.updatedAt ?? 0;
    entries.set(id, { id, title: known?.title || name, type, avatarUrl, activityTs, peer });
  }
  for (const { id, title, type, updatedAt } of listed) {
    if (!entries.has(id)) entries.set(id, { id, title, type, avatarUrl: null, activityTs: updatedAt });
  }
  return [...entries.values()]
    .filter(({ type }) => FORWARDABLE_CHAT_TYPES.includes(type))
    .sort((a, b) => b.activityTs - a.activityTs)
    .map(toChatForwardTarget);
}

function toChatForwardTarget(chat: ForwardChatEntry): ForwardTarget {
  const { id, title, avatarUrl } = chat;
  const isDirect = isDirectChat(chat);
  return {
    kind: "chat",
    threadId: id,
    avatarUrl,
    isGroup: !isDirect,
    title: title || translate(isDirect ? USER_FALLBACK_NAME : UNTITLED_TITLE),
    sourceLabel: chatKindLabel(chat),
  };
}

export function matchesForwardQuery(title: string | null | undefined, query: string): boolean {
  return matchesSearchText(title, query.trim());
}
