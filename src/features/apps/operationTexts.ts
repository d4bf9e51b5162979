import type { AppOperation } from "@/entities/apps/operationsStore";
import { translate } from "@/shared/lib/i18n/translate";

interface OperationTexts {
  progress: string;
  hint?: string;
  done: string;
  /** The service has agreed, but the list doesn't show it in time. */
  slow: string;
  failed: string;
}

const STARTS_SLOWLY = "«{{name}}» ещё запускается — статус обновится сам";
const CONTAINER_STARTS = "Контейнер поднимается — обычно это до минуты.";

const TEXTS: Record<Exclude<AppOperation["kind"], "uninstall">, OperationTexts> = {
  update: {
    progress: "Обновляем «{{name}}»…",
    hint: "Приложение пересобирается — обычно это до минуты.",
    done: "«{{name}}» обновлено",
    slow: "«{{name}}» обновлено и ещё запускается — статус обновится сам",
    failed: "Не удалось обновить «{{name}}»",
  },
  restart: {
    progress: "Перезапускаем «{{name}}»…",
    hint: CONTAINER_STARTS,
    done: "«{{name}}» перезапущено",
    slow: STARTS_SLOWLY,
    failed: "Не удалось перезапустить «{{name}}»",
  },
  start: {
    progress: "Запускаем «{{name}}»…",
    hint: CONTAINER_STARTS,
    done: "«{{name}}» запущено",
    slow: STARTS_SLOWLY,
    failed: "Не удалось запустить «{{name}}»",
  },
  stop: {
    progress: "Останавливаем «{{name}}»…",
    done: "«{{name}}» остановлено",
    slow: "«{{name}}» ещё останавливается — статус обновится сам",
    failed: "Не удалось остановить «{{name}}»",
  },
};

export function operationTexts(kind: keyof typeof TEXTS, name: string): OperationTexts {
  const { progress, hint, done, slow, failed } = TEXTS[kind];
  return {
    progress: translate(progress, { name }),
    hint: hint && translate(hint),
    done: translate(done, { name }),
    slow: translate(slow, { name }),
    failed: translate(failed, { name }),
  };
}

const BUSY: Record<AppOperation["kind"], string> = {
  start: "«{{name}}» ещё запускается — попробуйте чуть позже",
  stop: "«{{name}}» ещё останавливается — попробуйте чуть позже",
  restart: "«{{name}}» перезапускается — попробуйте чуть позже",
  update: "«{{name}}» обновляется — попробуйте чуть позже",
  uninstall: "«{{name}}» уже удаляется",
};

/** Why nothing else can be done to an app now. */
export const appBusyText = (kind: AppOperation["kind"], name: string) => translate(BUSY[kind], { name });

export const uninstallBotNotice = () =>
  translate(
    "Бот приложения покинет чаты и команды: те, которыми он владеет, перейдут вам, а личные чаты с ним удалятся у собеседников.",
  );
