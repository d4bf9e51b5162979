import { asRecord, withoutAbsent } from "@/shared/lib/wire/fields";
import { number, type Parsed, record, text } from "@/shared/lib/wire/record";
import type { ConversationRow } from "./applyNews";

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
});

/** What lists show before the service has answered: last messages, and mentions that only this client counts. */
export function toStoredRows(rows: ReadonlyMap<string, ConversationRow>): object {
  const byTeam: Record<string, Record<string, StoredRow>> = {};
  const counts: Record<string, number> = {};
  for (const [key, row] of [...rows].sort(([, a], [, b]) => b.activeAt - a.activeAt)) {
    const [team = "", id = ""] = key.split(":");
    const count = (counts[team] ?? 0) + 1;
    if (count > MAX_ROWS) continue;
    counts[team] = count;
    const stored = byTeam[team] ?? {};
    byTeam[team] = stored;
    stored[id] = toStored(row);
  }
  return { state: { byTeam }, version: 0 };
}

function toStored({ last, activeAt, mentions, heardAt }: ConversationRow): StoredRow {
  return withoutAbsent({
    lastActivity: activeAt,
    previewText: last?.text,
    previewTs: last?.at,
    previewSetAt: heardAt,
    previewMessageId: last?.id ?? undefined,
    previewThreadId: last?.threadId,
    ...(mentions > 0 && { mentionedAt: heardAt, mentionCount: mentions }),
  });
}

export function parseStoredRows(stored: unknown): [key: string, row: ConversationRow][] {
  const teams = Object.entries(asRecord(asRecord(asRecord(stored)?.state)?.byTeam) ?? {});
  return teams.flatMap(([team, rows]) =>
    Object.entries(asRecord(rows) ?? {}).flatMap(([id, row]): [string, ConversationRow][] => {
      const parsed = parseRow(row);
      return parsed ? [[`${team}:${id}`, fromStored(parsed)]] : [];
    }),
  );
}

function fromStored(row: StoredRow): ConversationRow {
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
    last: previewText === undefined ? null : last,
    activeAt: row.lastActivity,
    unread: 0,
    mentions: mentionedAt === null ? 0 : (row.mentionCount ?? 1),
    reactions: 0,
    readUpTo: null,
    mutedUntil: null,
    heardAt: row.previewSetAt ?? 0,
  };
}
