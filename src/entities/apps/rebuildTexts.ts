import { formatClockTime } from "@/shared/lib/format/dates";
import { translate } from "@/shared/lib/i18n/translate";
import type { ImageRebuild } from "./records";

/** For an app that can't run yet, as its image is still being made. */
export const rebuildTitle = (name: string) => translate("«{{name}}» готовится", { name });

export const rebuildHint = ({ deadlineAt }: ImageRebuild) =>
  translate(
    "Обычно это несколько минут — самое позднее к {{time}}. Пришлём уведомление, когда будет готово.",
    { time: formatClockTime(deadlineAt) },
  );
