import { replaceEqualDeep } from "@tanstack/react-query";
import type { MessageRead, ThreadMessage } from "@/entities/messages/records";
import { isForReadersOf } from "@/entities/messages/scope";
import type { MemberId } from "@/shared/lib/wire/ids";
import { isLaterThan } from "./merge";
import {
  caughtUpReaders,
  changePages,
  changeRows,
  dropRows,
  mapRows,
  pagesHolding,
  type ThreadMessagePages,
} from "./pages";
import { applyReactionOp } from "./reactions";

export interface ReactionOp {
  messageId: string;
  emoji: string;
  userId: MemberId;
  userName?: string;
  op: "add" | "remove";
  /** When the service wrote it down; now for a click. */
  reactionDate?: number;
}

export interface ReadMark extends MessageRead {
  messageId: string;
}

export function editRows(
  data: ThreadMessagePages,
  messageId: string,
  patch: Partial<ThreadMessage>,
): ThreadMessagePages {
  return changeRows(data, [messageId], (row) =>
    row.id === messageId || row.serverId === messageId ? replaceEqualDeep(row, { ...row, ...patch }) : row,
  );
}

export function removeRows(data: ThreadMessagePages, messageId: string): ThreadMessagePages {
  return dropRows(data, new Set([messageId]));
}

export function reactToRows(data: ThreadMessagePages, ops: readonly ReactionOp[]): ThreadMessagePages {
  const byMessage = groupByMessage(ops);
  return changeRows(data, byMessage.keys(), (row) =>
    (byMessage.get(row.id) ?? []).reduce(applyReactionOp, row),
  );
}

/** A read of this message alone. */
/** Whoever read a message has also read every earlier one of the others that he sees. */
export function markRowsRead(data: ThreadMessagePages, marks: readonly ReadMark[]): ThreadMessagePages {
  const byMessage = groupByMessage(marks);
  /** How far each reader of the batch has come. */
  const readers = new Map<string, { read: MessageRead; upTo: ThreadMessage }>();
  const direct = changePages(
    data,
    pagesHolding(data, byMessage.keys()),
    (page) =>
      mapRows(page, (row) => {
        const reads = byMessage.get(row.id) ?? [];
        for (const read of reads) {
          const user = read.userId;
          const known = readers.get(user);
          if (!known) readers.set(user, { read, upTo: row });
          else if (isLaterThan(row, known.upTo)) known.upTo = row;
        }
        return withReads(row, reads);
      }),
    { addsReadsOnly: true },
  );
  return readers.size > 0 ? spreadReads(direct, readers) : data;
}

function spreadReads(
  data: ThreadMessagePages,
  readers: ReadonlyMap<string, { read: MessageRead; upTo: ThreadMessage }>,
): ThreadMessagePages {
  const caughtUp = caughtUpReaders(data);
  const all = [...readers];
  const behind = all.filter(([user]) => !caughtUp.has(user));
  let newestBehind: ThreadMessage | undefined;
  const next = changePages(
    data,
    behind.length > 0 ? data.pages.keys() : [0],
    (page, number) =>
      mapRows(page, (row) => {
        if (number > 0 && (!newestBehind || isLaterThan(row, newestBehind))) newestBehind = row;
        const author = row.authorId;
        const due = (number > 0 ? behind : all).filter(
          ([user, { upTo }]) => !isLaterThan(row, upTo) && user !== author && isForReadersOf(upTo, row),
        );
        return due.length > 0
          ? withReads(
              row,
              due.map(([, { read }]) => read),
            )
          : row;
      }),
    { addsReadsOnly: true },
  );
  for (const [user, { upTo }] of behind) {
    if (!newestBehind || !isLaterThan(newestBehind, upTo)) caughtUp.add(user);
  }
  return next;
}

function withReads(row: ThreadMessage, reads: readonly MessageRead[]): ThreadMessage {
  const users = new Set(row.reads.map(({ userId }) => userId));
  const added: MessageRead[] = [];
  for (const { userId, userName, readDate } of reads) {
    const user = userId;
    if (users.has(user)) continue;
    users.add(user);
    added.push({ userId, userName, readDate });
  }
  return added.length > 0 ? { ...row, reads: [...row.reads, ...added] } : row;
}

function groupByMessage<T extends { messageId: string }>(items: readonly T[]): Map<string, T[]> {
  const groups = new Map<string, T[]>();
  for (const item of items) {
    const key = item.messageId;
    const group = groups.get(key);
    if (group) group.push(item);
    else groups.set(key, [item]);
  }
  return groups;
}
