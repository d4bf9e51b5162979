import type { Chat } from "@/entities/chats/records";
import { pinOfPlace } from "@/entities/folders/records";
import { chatKindLabel, isDirectChat } from "@/entities/team-overview/peers";
import type { PeerRef, TeamOverviewSnapshot } from "@/entities/team-overview/records";
import { compareSidebarItems, type SidebarPlace } from "@/features/sidebar-items/buildSidebarItems";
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

interface ForwardChatEntry extends SidebarPlace {
  id: string;
  title: string;
  type: string;
  avatarUrl: string | null;
  peer?: PeerRef | null;
}

const FORWARDABLE_CHAT_TYPES: readonly string[] = ["PERSONAL_CHAT", "GROUP_CHAT"];

/** The chats of both lists, each once, in the order of the sidebar. */
export function listForwardChats(
  overview: Pick<TeamOverviewSnapshot, "chats"> | undefined,
  listed: readonly Chat[],
  activeAtOf: (chatId: string) => number,
): ForwardTarget[] {
  const listedById = new Map(listed.map((chat) => [chat.id, chat]));
  const entries = new Map<string, ForwardChatEntry>();
  for (const { id, name, type, avatarUrl = null, peer, pins } of overview?.chats ?? []) {
    const pin = pinOfPlace(pins, null);
    entries.set(id, {
      id,
      title: listedById.get(id)?.title || name,
      type,
      avatarUrl,
      peer,
      pinnedAt: pin?.pinnedAt ?? null,
      pinPosition: pin?.position,
      activityTs: activeAtOf(id),
    });
  }
  for (const { id, title, type, updatedAt } of listed) {
    if (entries.has(id)) continue;
    const activityTs = activeAtOf(id) || updatedAt;
    entries.set(id, { id, title, type, avatarUrl: null, pinnedAt: null, activityTs });
  }
  return [...entries.values()]
    .filter(({ type }) => FORWARDABLE_CHAT_TYPES.includes(type))
    .sort(compareSidebarItems)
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
