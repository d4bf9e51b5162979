import { translate } from "@/shared/lib/i18n/translate";

export const tagKey = (tag: string) => tag.trim().toLowerCase();

/** Some tags are for the client. */
export const tagLabel = (tag: string): string =>
  tagKey(tag) === "attachment" ? translate("Для сообщений") : tag.trim();
