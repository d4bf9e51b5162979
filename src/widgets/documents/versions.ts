import type { DocumentVersion } from "@/entities/documents/records";
import { calendarDayDiff } from "@/shared/lib/format/dates";
import { formatDate } from "@/shared/lib/i18n/formatDate";
import { translate } from "@/shared/lib/i18n/translate";

interface ShownVersion extends DocumentVersion {
  /** The first line that the version before hasn't. */
  change: string;
}

interface VersionDay {
  label: string;
  versions: ShownVersion[];
}

const JOINED_MS = 10 * 60_000;
const MARKS = /^\s*(?:#{1,6}|>|[-*+](?: \[[ x]\])?|\d+[.)])\s+|<a\s+id="[^"]+"\s*>\s*<\/a>|[*_`|~]+/g;

export const authorNameOf = (author: DocumentVersion["author"]) =>
  author?.userName ?? author?.agentName ?? translate("Пользователь");

const isSameAuthor = (a: DocumentVersion, b: DocumentVersion) =>
  a.author !== undefined && a.author.userId === b.author?.userId && a.author.agentId === b.author?.agentId;

/** A text saves itself all the time: what one person writes in ten minutes is one version. */
function joinSaves(versions: readonly DocumentVersion[]): DocumentVersion[] {
  const joined: DocumentVersion[] = [];
  for (const version of versions) {
    const later = joined.at(-1);
    const isPartOf = later && isSameAuthor(later, version) && later.createdAt - version.createdAt < JOINED_MS;
    if (!isPartOf) joined.push(version);
  }
  return joined;
}

function findChange({ title, text, preview }: DocumentVersion, before: DocumentVersion | undefined): string {
  if (preview !== undefined) return preview || title;
  const known = new Set(before?.text.split("\n"));
  const words = (line: string) => line.replace(MARKS, "").trim();
  return (
    text
      .split("\n")
      .filter((line) => !known.has(line))
      .map(words)
      .find(Boolean) ?? title
  );
}

/** The newest comes first. */
export function groupVersions(versions: readonly DocumentVersion[], now = Date.now()): VersionDay[] {
  const days: VersionDay[] = [];
  const joined = joinSaves(versions);
  joined.forEach((version, index) => {
    const label = dayLabel(version.createdAt, now);
    const shown = { ...version, change: findChange(version, joined[index + 1]) };
    const day = days.at(-1);
    if (day?.label === label) day.versions.push(shown);
    else days.push({ label, versions: [shown] });
  });
  return days;
}

function dayLabel(time: number, now: number): string {
  const days = calendarDayDiff(now, time);
  if (days === 0) return translate("Сегодня");
  if (days === 1) return translate("Вчера");
  return formatDate(time, { day: "numeric", month: "long", year: "numeric" });
}
