import { Lock, type LucideIcon, MessageSquare, MessagesSquare, Plug, UsersRound } from "lucide-react";
import type { RelationPlaceType } from "@/entities/relations/records";
import type { RelationEntry } from "@/features/relations/relationEntry";
import { translate } from "@/shared/lib/i18n/translate";

const RELATION_SIDE_ICONS: Record<RelationPlaceType, LucideIcon> = {
  stream_thread: UsersRound,
  thread: MessageSquare,
  chat: MessagesSquare,
  bridge_dialog: Plug,
};

export const relationIcon = ({ kind = "stream_thread", accessible }: RelationEntry): LucideIcon =>
  accessible === false ? Lock : RELATION_SIDE_ICONS[kind];

export function relationTitle({ title, accessible, kind }: RelationEntry): string {
  // Some services tell the title of a chat that the viewer may not open.
  const isClosed = accessible === false && (kind !== undefined || !title);
  return isClosed ? translate("Нет доступа") : title || translate("Без названия");
}

/** What kind of place it is, under its title. */
export function relationSideLabel({ kind, stream, bridge }: Partial<RelationEntry>): string {
  switch (kind) {
    case "thread":
      return translate("Чат без команды");
    case "chat":
      return translate("Групповой чат");
    case "bridge_dialog":
      return bridge?.name ? translate("Мост · {{name}}", { name: bridge.name }) : translate("Диалог моста");
    default:
      return stream?.name ? translate("Команда · {{name}}", { name: stream.name }) : translate("Чат команды");
  }
}

/** The same in front of a title, as short as it goes. */
export function relationPrefix(relation: RelationEntry): string {
  const { kind, channel, stream, accessible } = relation;
  if (channel) return `#${channel.name || translate("Канал")}`;
  if (kind === undefined) return stream ? `~${stream.name || translate("Команда")}` : "";
  if (accessible === false || kind === "thread") return "";
  return kind === "stream_thread" ? `~${stream?.name || translate("Команда")}` : relationSideLabel(relation);
}
