import { asRecord, withoutAbsent } from "@/shared/lib/wire/fields";
import { number, type Parsed, record, text } from "@/shared/lib/wire/record";
import type { Known } from "./applyNews";
import { splitConversationKey } from "./key";

/** Of each workspace those that were active last; the service tells the others. */
const MAX_ROWS = 500;

type StoredRow = Parsed<typeof parseRow>;
const parseRow = record({
  lastActivity: number("lastActivity"),
  previewText: text("previewText").optional,
  previewTs: number("previewTs").optional,
  previewSetAt: number("previewSetAt").optional,
  previewMessageId: text("previewMessageId").optional,
  previewThreadId: text("previewThreadId").optional,
  mentionedAt: number("mentionedAt").nullable,
  mentionCount: number("mentionCount").optional,
  unreadCount: number("unreadCount").or(0),
  reactionCount: number("reactionCount").or(0),
  countedAt: number("countedAt").or(0),
  countedIn: text("countedIn").nullable,
  readUpTo: text("readUpTo").orNull,
});

/** What lists show before the service has answered. */
export function toStoredRows(known: ReadonlyMap<string, Known>): object {
  const byTeam: Record<string, Record<string, StoredRow>> = {};
  const counts: Record<string, number> = {};
  for (const [key, one] of [...known].sort(([, a], [, b]) => b.row.activeAt - a.row.activeAt)) {
    const { teamId: team, threadId: id } = splitConversationKey(key);
    const count = (counts[team] ?? 0) + 1;
    if (count > MAX_ROWS) continue;
    counts[team] = count;
    const stored = byTeam[team] ?? {};
    byTeam[team] = stored;
    stored[id] = toStored(one);
  }
  return { state: { byTeam }, version: 0 };
}

function toStored({ row, heardAt, countedAt }: Known): StoredRow {
  const { last, activeAt, unread, mentions, reactions, countedIn, readUpTo } = row;
  return withoutAbsent({
    lastActivity: activeAt,
    previewText: last?.text,
    previewTs: last?.at,
    previewSetAt: heardAt,
    previewMessageId: last?.id ?? undefined,
    previewThreadId: last?.threadId,
    ...(mentions > 0 && { mentionedAt: countedAt, mentionCount: mentions }),
    unreadCount: unread,
    reactionCount: reactions,
    countedAt,
    countedIn,
    readUpTo,
  });
}

export function parseStoredRows(stored: unknown): [key: string, known: Known][] {
  const teams = Object.entries(asRecord(asRecord(asRecord(stored)?.state)?.byTeam) ?? {});
  return teams.flatMap(([team, rows]) =>
    Object.entries(asRecord(rows) ?? {}).flatMap(([id, row]): [string, Known][] => {
      const parsed = parseRow(row);
      return parsed ? [[`${team}:${id}`, fromStored(parsed)]] : [];
    }),
  );
}

function fromStored(row: StoredRow): Known {
  const { previewText, previewMessageId, previewThreadId, mentionedAt = null } = row;
  const last = {
    id: previewMessageId ?? null,
    text: previewText ?? "",
    at: row.previewTs ?? 0,
    authorId: null,
    readerIds: [],
    ...(previewThreadId !== undefined && { threadId: previewThreadId }),
  };
  return {
    row: {
      last: previewText === undefined ? null : last,
      activeAt: row.lastActivity,
      unread: row.unreadCount,
      mentions: mentionedAt === null ? 0 : (row.mentionCount ?? 1),
      reactions: row.reactionCount,
      countedIn: row.countedIn,
      readUpTo: row.readUpTo,
    },
    heardAt: row.previewSetAt ?? 0,
    countedAt: row.countedAt,
  };
}
