/*
 * Holds the ids of the board's columns, the set shown by default and their translated names. The
 * type of an id is derived from the list, so a new column starts there and the compiler then asks
 * for its label.
 */
import { translate } from "@/shared/lib/i18n/translate";

/** What a stream's board can show of a chat, each in a column of its own. */
const BOARD_COLUMN_IDS = [
  "number",
  "title",
  "responsible",
  "participants",
  "status",
  "deadline",
  "lastMessage",
  "tags",
] as const;

export type BoardColumnId = (typeof BOARD_COLUMN_IDS)[number];

export const DEFAULT_BOARD_COLUMNS: BoardColumnId[] = [
  "title",
  "responsible",
  "participants",
  "status",
  "deadline",
];

/**
 * Narrows a plain string, so custom labels with unknown ids are passed over.
 */
const isBoardColumnId = (id: string): id is BoardColumnId => BOARD_COLUMN_IDS.some((known) => known === id);

export function boardColumnLabels(
  customLabels: { id: string; label: string }[] = [],
): Record<BoardColumnId, string> {
  const labels = {
    number: translate("Номер"),
    title: translate("Название"),
    responsible: translate("Ответственный"),
    participants: translate("Участники"),
    status: translate("Статус"),
    deadline: translate("Дедлайн"),
    lastMessage: translate("Последнее сообщение"),
    tags: translate("Теги"),
  };
  // Custom names replace the translated ones, and of two with the same id the later holds.
  for (const { id, label } of customLabels) {
    if (isBoardColumnId(id)) labels[id] = label;
  }
  return labels;
}
