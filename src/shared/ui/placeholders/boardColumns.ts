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

/** The names of the columns in a stream's `show_columns`. */
const COLUMNS_BY_WIRE_NAME = new Map<string, BoardColumnId>([
  ["title", "title"],
  ["responsible_user", "responsible"],
  ["users", "participants"],
  ["status", "status"],
  ["deadline", "deadline"],
  ["last_message", "lastMessage"],
  ["tags", "tags"],
]);

const isBoardColumnId = (id: string): id is BoardColumnId => BOARD_COLUMN_IDS.some((known) => known === id);

interface BoardColumnSources {
  /** The columns that the stream's settings name, in their order. */
  settingsColumns?: string[] | null;
  showColumns?: string[] | null;
  canViewThreadNumber: boolean;
  fallbackColumns?: BoardColumnId[];
}

export function resolveBoardColumns({
  settingsColumns,
  showColumns,
  canViewThreadNumber,
  fallbackColumns = [],
}: BoardColumnSources): BoardColumnId[] {
  if (settingsColumns?.length) return settingsColumns.filter(isBoardColumnId);
  const shown = (showColumns ?? []).flatMap((name) => COLUMNS_BY_WIRE_NAME.get(name) ?? []);
  const columns = shown.length > 0 ? shown : fallbackColumns.filter((id) => id !== "number");
  return canViewThreadNumber ? ["number", ...columns] : columns;
}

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
  for (const { id, label } of customLabels) {
    if (isBoardColumnId(id)) labels[id] = label;
  }
  return labels;
}
