/*
 * Loads the storage usage once on mount and holds it in a single state, from which both the
 * figures and the clearing group below them are drawn. The usage comes as one of two kinds: the
 * desktop one goes to groups with settings, the browser one to a plain list. Changed settings and
 * a finished clearing each bring back a new usage, which replaces the state, so the figures follow
 * without another load.
 */
import { useEffect, useState } from "react";
import { formatByteSize } from "@/shared/lib/format/fileSize";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { setDesktopMediaCacheSettings } from "@/shared/lib/media-cache/desktopMediaCache";
import { appToast } from "@/shared/lib/toast";
import ConfirmDialog from "@/shared/ui/dialogs/ConfirmDialog";
import { SettingsGroup } from "@/shared/ui/settings/SettingsGroup";
import { SettingsRow } from "@/shared/ui/settings/SettingsRow";
import { DesktopStorageGroups } from "./DesktopStorageGroups";
import { clearStorage, freedBytes, loadStorageUsage, ofApplication, type StorageUsage } from "./storageUsage";

/** How much room files take on this device, and how to get it back. */
export function StorageSection() {
  const { t } = useI18n();
  const [usage, setUsage] = useState<StorageUsage | null>(null);
  useEffect(() => {
    // Loading may outlast the section. The cleanup lowers this flag, and an answer that comes
    // after it is dropped.
    let isHere = true;
    void loadStorageUsage().then((loaded) => isHere && setUsage(loaded));
    return () => {
      isHere = false;
    };
  }, []);
  // Null stands both for "not loaded yet" and for an application that doesn't tell; in either case
  // there is nothing to draw or to clear.
  if (!usage) return null;

  return (
    <div className="flex flex-col gap-6">
      {usage.kind === "desktop" ? (
        <DesktopStorageGroups
          usage={usage.stats}
          onSettings={async (settings) => {
            // The answer to new settings lacks the voice messages that pages keep themselves.
            // ofApplication adds them, or the total would drop by their size after a mere change
            // of settings. On null the old figures stay.
            const changed = await ofApplication(await setDesktopMediaCacheSettings(settings));
            if (changed) setUsage(changed);
          }}
        />
      ) : (
        <SettingsGroup
          title={t("Память браузера")}
          note={t(
            "Открытые фото хранятся в браузере и показываются без повторной загрузки. Сколько места выделить, решает браузер.",
          )}
        >
          <SettingsRow label={t("Фото")} value={t("{{count}} шт.", { count: usage.images })} />
          <SettingsRow label={t("Голосовые")} value={formatByteSize(usage.voiceBytes)} />
        </SettingsGroup>
      )}
      <ClearStorageGroup usage={usage} onCleared={setUsage} />
    </div>
  );
}

interface ClearStorageGroupProps {
  usage: StorageUsage;
  /**
   * Called only when a usage came back after clearing, never with null.
   */
  onCleared(left: StorageUsage): void;
}

function ClearStorageGroup({ usage, onCleared }: ClearStorageGroupProps) {
  const { t } = useI18n();
  const [isAsking, setIsAsking] = useState(false);
  const [isBusy, setIsBusy] = useState(false);

  // The usage from before the click is compared with what is left: 500 bytes before and 20 after
  // make 480 freed. Null becomes the error toast. Zero gets a toast without a size, as when only
  // browser pictures went, whose size is unknown.
  const clear = async () => {
    setIsBusy(true);
    const left = await clearStorage();
    const freed = freedBytes(usage, left);
    if (left) onCleared(left);
    setIsBusy(false);
    setIsAsking(false);
    if (freed === null) appToast.error(t("Не удалось выполнить действие"));
    else if (freed === 0) appToast.success(t("Память очищена"));
    else appToast.success(t("Память очищена, освобождено {{size}}", { size: formatByteSize(freed) }));
  };

  return (
    <SettingsGroup>
      <SettingsRow label={t("Очистить память")} chevron={false} onClick={() => setIsAsking(true)} />
      <ConfirmDialog
        isOpen={isAsking}
        title={t("Очистить память?")}
        description={t(
          "Фото, видео и голосовые удалятся с этого устройства. Сообщения останутся — файлы снова загрузятся при открытии.",
        )}
        confirmLabel={t("Очистить")}
        isConfirmLoading={isBusy}
        onCancel={() => setIsAsking(false)}
        onConfirm={() => void clear()}
      />
    </SettingsGroup>
  );
}
