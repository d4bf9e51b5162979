/*
 * Words the removal of an attachment; an empty name counts as none.
 */
import type { translate } from "@/shared/lib/i18n/translate";

export const removalLabel = (t: typeof translate, name: string | undefined): string =>
  name ? t("Удалить вложение «{{name}}»", { name }) : t("Удалить вложение");
