/*
 * Shows the progress of a desktop update as a tile in the settings navigation, with a button that
 * fits the stage: download when one is available, restart when it is ready, and a progress bar in
 * between. Everything is derived from the updater's state on each render. The tile itself opens
 * the application section through the callback, while its buttons act on the updater directly.
 */
import { Download, RotateCw } from "lucide-react";
import { useDesktopUpdates } from "@/shared/lib/desktop/useDesktopUpdates";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { SettingsNavIcon } from "./SettingsNavRow";
import { SettingsNavTile } from "./SettingsNavTile";

/** Only while a new version of the application is on its way. Its section has a row of its own, which is marked when it is open. */
export function SettingsUpdateTile({ onOpen }: { onOpen(): void }) {
  const { t } = useI18n();
  const { state, install, download } = useDesktopUpdates();
  const { status, version, percent = 0 } = state ?? {};
  // A version alone is not enough: with any status beyond these three, or with no state at all,
  // the tile takes no room. After this check the version is known to be filled for the texts
  // below.
  if (!version || (status !== "ready" && status !== "available" && status !== "downloading")) return null;

  // Rounded first and then held within 0 to 100, the range of the progress bar: 41.6 gives 42,
  // 100.7 gives 100 and -3 gives 0. The bar and the text share this number, so they agree.
  const loaded = Math.min(Math.max(Math.round(percent), 0), 100);
  return (
    <SettingsNavTile
      label={t("Приложение")}
      onOpen={onOpen}
      icon={<SettingsNavIcon>{status === "ready" ? <RotateCw /> : <Download />}</SettingsNavIcon>}
    >
      <p className="font-medium text-foreground text-sm">
        {status === "downloading"
          ? t("Загружаем версию {{version}}", { version })
          : t("Доступна версия {{version}}", { version })}
      </p>
      {status === "ready" && (
        <>
          <p>{t("Уже загружена · посмотреть, что изменилось")}</p>
          <Button size="sm" className="mt-2" onClick={() => void install()}>
            {t("Перезапустить")}
          </Button>
        </>
      )}
      {status === "available" && (
        <>
          <p>{t("Автообновление выключено")}</p>
          <Button size="sm" className="mt-2" onClick={() => void download()}>
            {t("Скачать")}
          </Button>
        </>
      )}
      {status === "downloading" && (
        <>
          <progress
            aria-label={t("Загрузка обновления")}
            max={100}
            value={loaded}
            className="my-1.5 block h-1 w-full appearance-none overflow-hidden rounded-full bg-accent [&::-moz-progress-bar]:bg-primary [&::-webkit-progress-bar]:bg-accent [&::-webkit-progress-value]:bg-primary"
          />
          <p>{t("{{percent}} % · установится при перезапуске", { percent: loaded })}</p>
        </>
      )}
    </SettingsNavTile>
  );
}
