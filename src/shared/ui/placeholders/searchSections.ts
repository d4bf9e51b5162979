import type { translate } from "@/shared/lib/i18n/translate";

/** The kinds of results on the mobile search page, in the order of their chips. */
export const SEARCH_SECTIONS = ["contacts", "chats", "streams", "messages", "files"] as const;

export type SearchSection = (typeof SEARCH_SECTIONS)[number];

export const searchSectionLabels = (t: typeof translate): Record<SearchSection, string> => ({
  contacts: t("Контакты"),
  chats: t("Чаты"),
  streams: t("Команды"),
  messages: t("Сообщения"),
  files: t("Файлы"),
});
