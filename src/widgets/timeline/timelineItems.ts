import { isSystemMessage, type ThreadMessage } from "@/entities/messages/records";
import type { TypingEntry } from "@/entities/threads/typingStore";
import type { ThreadWork } from "@/features/conversation/threadData";
import type { ThreadResource } from "@/shared/lib/addresses/threadPaths";

export interface MessageItem {
  type: "message";
  key: string;
  message: ThreadMessage;
  isFirstInGroup: boolean;
  isLastInGroup: boolean;
  /** The first row of a day draws the day above itself. */
  dayHeaderTs?: number;
}

export interface SystemItem {
  type: "system";
  key: string;
  message: ThreadMessage;
  dayHeaderTs?: number;
}

/** One row of the timeline. */
export type TimelineItem =
  | MessageItem
  | SystemItem
  | { type: "date"; key: string; timestamp: number }
  | { type: "unread"; key: string }
  | { type: "typing"; key: string; users: TypingEntry[]; showNames: boolean }
  | { type: "work"; key: string; work: ThreadWork };

export const UNREAD_DIVIDER_KEY = "unread-divider";
const TYPING_ROW_KEY = "chat-typing";
const MESSAGE_GROUP_WINDOW_MS = 180_000;
const GAP_IN_GROUP = 2;
const GAP = 8;

const UNREAD_DIVIDER: TimelineItem = { type: "unread", key: UNREAD_DIVIDER_KEY };

/** A message that was sent from here keeps its key, and so its row, when the service confirms it. */
export const messageKey = ({ clientId, id }: Pick<ThreadMessage, "clientId" | "id">) => clientId ?? id;

export const isMessageLikeItem = (item: TimelineItem): item is MessageItem | SystemItem =>
  item.type === "message" || item.type === "system";

interface TimelineOptions {
  /** What the last call gave for the same conversation: rows that look the same stay the same objects. */
  prevItems?: readonly TimelineItem[];
  /** Days stand above the first row of a day instead of being rows themselves. */
  foldDayHeaders?: boolean;
  /** Id or client id. */
  unreadBeforeMessageId?: string | null;
}

/** The rows of a conversation, oldest first. */
export function buildTimelineItems(
  messages: readonly ThreadMessage[],
  { prevItems = [], foldDayHeaders = false, unreadBeforeMessageId }: TimelineOptions = {},
): TimelineItem[] {
  const settled = countSettled(prevItems, messages, unreadBeforeMessageId);
  const items: TimelineItem[] = [];
  const dayOf = createDayReader();
  let day = Number.NaN;
  let isDayTold = false;

  for (const message of messages.slice(settled.messages)) {
    const { createdAt, status } = message;
    const isSystem = isSystemMessage(message);
    const messageDay = dayOf(createdAt);
    if (messageDay !== day) {
      day = messageDay;
      isDayTold = false;
    }
    if (unreadBeforeMessageId && isMessage(message, unreadBeforeMessageId)) items.push(UNREAD_DIVIDER);

    // The time of an unsent message can still change, but a folded header moves along with its row.
    const opensDay = !isDayTold && (status !== "pending" || (foldDayHeaders && !isSystem));
    if (opensDay) isDayTold = true;
    if (opensDay && !foldDayHeaders) items.push({ type: "date", key: `date-${day}`, timestamp: createdAt });

    const header = opensDay && foldDayHeaders ? { dayHeaderTs: createdAt } : {};
    const key = messageKey(message);
    items.push(
      isSystem
        ? { type: "system", key, message, ...header }
        : { type: "message", key, message, isFirstInGroup: true, isLastInGroup: true, ...header },
    );
  }

  joinGroups(items);
  return prevItems.slice(0, settled.items).concat(reuseItems(items, prevItems.slice(settled.items)));
}

/**
 * How many rows from the start stay as they are, and how many messages they show: a new message then costs the rows
 * of its day, not of the whole history. Nothing that follows the start of a day and of a group changes a row before it.
 */
function countSettled(
  before: readonly TimelineItem[],
  messages: readonly ThreadMessage[],
  unreadId: TimelineOptions["unreadBeforeMessageId"],
): { items: number; messages: number } {
  const settled = { items: 0, messages: 0 };
  let same = 0;
  for (let index = 0; index < before.length; index++) {
    const item = before[index];
    if (!item || !isMessageLikeItem(item)) continue;
    const hasDivider = before[index - 1] === UNREAD_DIVIDER;
    if (item.message !== messages[same]) break;
    if (hasDivider !== Boolean(unreadId && isMessage(item.message, unreadId))) break;
    if (item.dayHeaderTs !== undefined && !hasDivider && (item.type === "system" || item.isFirstInGroup)) {
      settled.items = index;
      settled.messages = same;
    }
    same++;
  }
  return settled;
}

/** The start of the local day of a time. Neighbours mostly share their day, which saves asking the calendar. */
function createDayReader() {
  let start = 0;
  let end = 0;
  return (time: number) => {
    if (time < start || time >= end) {
      const date = new Date(time);
      start = date.setHours(0, 0, 0, 0);
      end = date.setDate(date.getDate() + 1);
    }
    return start;
  };
}

function joinGroups(items: readonly TimelineItem[]): void {
  let before: TimelineItem | undefined;
  for (const item of items) {
    if (
      before?.type === "message" &&
      item.type === "message" &&
      isSameMessageGroup(before.message, item.message)
    ) {
      before.isLastInGroup = false;
      item.isFirstInGroup = false;
    }
    before = item;
  }
}

/**
 * Mostly a list differs from the one before it in one place, so a row stands as far from the start as before, or as
 * far from the end.
 */
function reuseItems(items: TimelineItem[], before: readonly TimelineItem[]): TimelineItem[] {
  const moved = before.length - items.length;
  return items.map((item, index) => {
    const [fromStart, fromEnd] = [before[index], before[index + moved]];
    if (fromStart?.key === item.key && looksSame(fromStart, item)) return fromStart;
    return fromEnd?.key === item.key && looksSame(fromEnd, item) ? fromEnd : item;
  });
}

function looksSame(a: TimelineItem, b: TimelineItem): boolean {
  switch (a.type) {
    case "message":
      return (
        b.type === "message" &&
        a.message === b.message &&
        a.isFirstInGroup === b.isFirstInGroup &&
        a.isLastInGroup === b.isLastInGroup &&
        a.dayHeaderTs === b.dayHeaderTs
      );
    case "system":
      return b.type === "system" && a.message === b.message && a.dayHeaderTs === b.dayHeaderTs;
    case "date":
      return b.type === "date" && a.timestamp === b.timestamp;
    default:
      return false;
  }
}

export const isMessage = ({ id, clientId }: Pick<ThreadMessage, "id" | "clientId">, wanted: string) =>
  id === wanted || clientId === wanted;

type GroupedMessage = Pick<
  ThreadMessage,
  "authorId" | "authorDigitalUserId" | "channelId" | "threadOrigin" | "createdAt"
>;

/** Whether one person wrote both in one go, at the same place. */
function isSameMessageGroup(a: GroupedMessage, b: GroupedMessage): boolean {
  const [from, to] = [a.threadOrigin?.originId, b.threadOrigin?.originId];
  return (
    Math.abs(a.createdAt - b.createdAt) < MESSAGE_GROUP_WINDOW_MS &&
    isSameAuthor(a, b) &&
    hasChannelOrigin(a) === hasChannelOrigin(b) &&
    (!from || !to || from === to)
  );
}

const NO_AUTHOR: ReadonlySet<string> = new Set(["", "0", "null", "undefined"]);

/** A bot and a person can have the same id. */
function isSameAuthor(a: GroupedMessage, b: GroupedMessage): boolean {
  if (a.authorDigitalUserId || b.authorDigitalUserId) return a.authorDigitalUserId === b.authorDigitalUserId;
  return a.authorId === b.authorId && !NO_AUTHOR.has(a.authorId);
}

const hasChannelOrigin = ({ threadOrigin, channelId }: GroupedMessage) =>
  Boolean(threadOrigin?.channelId || channelId);

export function appendTypingRow(
  items: TimelineItem[],
  users: TypingEntry[],
  showNames = true,
): TimelineItem[] {
  return users.length === 0 ? items : [...items, { type: "typing", key: TYPING_ROW_KEY, users, showNames }];
}

export const appendWorkRow = (items: TimelineItem[], work: ThreadWork | null | undefined): TimelineItem[] =>
  work ? [...items, { type: "work", key: "chat-work", work }] : items;

/** In a chat of two it is clear who types. */
export function shouldShowTypingNames({
  resource,
  participantCount,
}: {
  resource?: ThreadResource;
  participantCount?: number;
}): boolean {
  return resource !== "chat" || participantCount === undefined || participantCount > 2;
}

/** The time whose day stands for a row. */
export function itemTimestamp(item: TimelineItem | undefined): number | null {
  switch (item?.type) {
    case "message":
      return item.dayHeaderTs ?? item.message.createdAt;
    case "system":
      return item.message.createdAt;
    case "date":
      return item.timestamp;
    default:
      return null;
  }
}

/** Px above a row: what comes after it leaves it as it is. */
export function timelineItemGap(item: TimelineItem): number {
  if (item.type === "typing") return 0;
  return item.type === "message" && !item.isFirstInGroup ? GAP_IN_GROUP : GAP;
}
