import type { ConversationRow } from "@/entities/conversations/applyNews";
import type { PinnedThread } from "@/entities/streams/pinned";
import type { StreamPerson, StreamStatus } from "@/entities/streams/records";
import type { StreamThreadItem, StreamThreadsPageData } from "@/entities/streams/threadRows";
import { threadUnread } from "@/entities/streams/unread";
import { teamMembersStore } from "@/entities/team-overview/membersStore";
import type { OverviewStream } from "@/entities/team-overview/records";
import { UNTITLED_TITLE } from "@/shared/lib/format/names";
import { translate } from "@/shared/lib/i18n/translate";
import { memoByRow } from "@/shared/lib/memoByRow";
import type { ThreadRowData } from "@/widgets/lists/ThreadRow";
import { callParticipantsOf } from "@/widgets/lists/toThreadRow";

/** The column of the pinned chats, which also stand in that of their status. */
export const PINNED_COLUMN_ID = "__pinned__";

/** The column of the chats without a status. */
const NO_STATUS_COLUMN_ID = "";

/** A chat as its card shows it. */
export interface BoardThread {
  id: string;
  title: string;
  columnId: string;
  position: number;
  responsible: StreamPerson | null;
  users: StreamPerson[];
  tags: string[];
  deadline: number | null;
  unreadCount: number;
  isMentioned: boolean;
  mentionCount: number;
  notificationMode: "all" | "mentions";
  /** Absent while no call runs. */
  callParticipants: ThreadRowData["callParticipants"];
}

export interface KanbanColumnData {
  id: string;
  name: string;
  color?: string;
  /** Also of the cards that are not loaded yet. */
  count: number;
  /** The chats in it are done, so that no deadline is missed. */
  isDone: boolean;
  cards: BoardThread[];
}

interface UnreadSources {
  stream: OverviewStream | undefined;
  rowOf(threadId: string): ConversationRow;
}

const memoThread = memoByRow<BoardThread>();

export function toBoardThread(thread: StreamThreadItem, { stream, rowOf }: UnreadSources): BoardThread {
  const { id, title, status, users, tags, deadline, activeCall } = thread;
  const row = rowOf(id);
  const isMentionsOnly = stream?.notifications.type === "MENTIONS";
  const people = activeCall && teamMembersStore.getState().members;
  // Every message asks for the cards of all chats.
  return memoThread(thread, [row, isMentionsOnly, Boolean(stream?.unreadThreads), people], () => ({
    id,
    title: title || translate(UNTITLED_TITLE),
    columnId: status?.id ?? NO_STATUS_COLUMN_ID,
    position: thread.kanbanStatusPosition ?? 0,
    responsible: thread.responsibleUser,
    users,
    tags,
    deadline,
    ...threadUnread(stream, thread, row),
    notificationMode: isMentionsOnly ? "mentions" : "all",
    callParticipants: callParticipantsOf(activeCall),
  }));
}

/** Where a card was dropped: there it stands, whatever the lists say until the service has answered. */
export type KanbanMoves = ReadonlyMap<string, Pick<BoardThread, "columnId" | "position">>;

interface KanbanSources extends UnreadSources {
  statuses: readonly StreamStatus[];
  list: StreamThreadsPageData | undefined;
  hasMore: boolean;
  pinned: readonly PinnedThread[];
  moves: KanbanMoves;
  hasNoStatusColumn: boolean;
  /** The service sorts the cards; otherwise they stand as they were put. */
  isSorted: boolean;
}

export function buildKanbanColumns({
  statuses,
  list,
  hasMore,
  pinned,
  moves,
  hasNoStatusColumn,
  isSorted,
  ...unread
}: KanbanSources): KanbanColumnData[] {
  const cards = (list?.threads ?? []).map((thread) => {
    const card = toBoardThread(thread, unread);
    const move = moves.get(thread.id);
    return move ? { ...card, ...move } : card;
  });
  const counts = new Map(list?.statuses?.map(({ id, threadCount }) => [id ?? "", threadCount]));

  const column = (id: string, name: string, rest?: { color: string; isDone: boolean }): KanbanColumnData => {
    const own = cards.filter(({ columnId }) => columnId === id);
    return {
      id,
      name,
      isDone: false,
      ...rest,
      count: hasMore ? Math.max(counts.get(id) ?? 0, own.length) : own.length,
      cards: isSorted ? own : own.sort((a, b) => a.position - b.position || a.id.localeCompare(b.id)),
    };
  };

  const pinnedCards = pinned.flatMap(({ id, thread }) => {
    const card = cards.find((known) => known.id === id);
    return card ?? (thread ? toBoardThread(thread, unread) : []);
  });
  const pinnedColumn: KanbanColumnData = {
    id: PINNED_COLUMN_ID,
    name: translate("Закреплённые"),
    isDone: false,
    count: pinnedCards.length,
    cards: pinnedCards,
  };
  return [
    ...(pinnedCards.length > 0 ? [pinnedColumn] : []),
    ...statuses.map(({ id, name, color, isDoneThreads = false }) =>
      column(id, name, { color: color || "#999", isDone: isDoneThreads }),
    ),
    ...(hasNoStatusColumn ? [column(NO_STATUS_COLUMN_ID, translate("Без статуса"))] : []),
  ];
}

/** The end of a column, where a dropped card comes to stand. */
export const nextPositionIn = ({ cards }: KanbanColumnData) =>
  Math.max(0, ...cards.map(({ position }) => position)) + 1;

const MAX_TAGS = 3;
const MAX_TAG_CHARACTERS = 24;

/** The first tag shows however long it is. */
export function splitVisibleTags(tags: string[]): { visible: string[]; hidden: string[] } {
  let taken = 0;
  let characters = 0;
  for (const tag of tags) {
    characters += tag.length;
    if (taken === MAX_TAGS || (taken > 0 && characters > MAX_TAG_CHARACTERS)) break;
    taken += 1;
  }
  return { visible: tags.slice(0, taken), hidden: tags.slice(taken) };
}
