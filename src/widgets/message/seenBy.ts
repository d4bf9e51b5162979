import type { MessageReaction, MessageRead } from "@/entities/messages/records";
import { calendarDayDiff, formatClockTime, formatDayMonthYear } from "@/shared/lib/format/dates";
import { translate } from "@/shared/lib/i18n/translate";

/** Somebody who has seen a message, with what he thinks of it. */
export interface Witness {
  userId: MessageRead["userId"];
  userName: string;
  /** When he read it or reacted, whichever was later. */
  seenAt: number;
  reaction: string | null;
}

/** Everybody once, who came last first. */
export function listWitnesses(
  reads: readonly MessageRead[],
  reactions: readonly MessageReaction[],
): Witness[] {
  const witnesses = new Map<string, Witness>();
  const note = ({ userId, userName, seenAt, reaction }: Witness) => {
    const known = witnesses.get(String(userId));
    witnesses.set(String(userId), {
      userId,
      userName: userName || known?.userName || "",
      seenAt: Math.max(seenAt, known?.seenAt ?? 0),
      reaction: reaction ?? known?.reaction ?? null,
    });
  };
  for (const { readDate, ...reader } of reads) note({ ...reader, seenAt: readDate, reaction: null });
  for (const { reactionDate, ...reactor } of reactions) note({ ...reactor, seenAt: reactionDate });
  return [...witnesses.values()].sort((a, b) => b.seenAt - a.seenAt);
}

/** "3 прочитали", "2 реакции", "2/5 реакций". */
export function seenBySummaryText(reactions: number, reads: number): string {
  if (reactions === 0) return translate("{{count}} прочитал", { count: reads });
  const text = translate("{{count}} реакция", { count: reads || reactions });
  return reads === 0 ? text : `${reactions}/${text}`;
}

const WEEKDAYS = ["вс", "пн", "вт", "ср", "чт", "пт", "сб"];

export function formatSeenTime(time: number, now = Date.now()): string {
  const days = calendarDayDiff(now, time);
  if (days <= 0) return formatClockTime(time);
  if (days === 1) return translate("вчера");
  const date = new Date(time);
  if (days < 7) return translate(WEEKDAYS[date.getDay()] ?? "");
  const whole = formatDayMonthYear(time);
  return date.getFullYear() === new Date(now).getFullYear() ? whole.slice(0, 5) : whole;
}
