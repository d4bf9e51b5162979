import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { transcriptionToWire } from "@/entities/call-settings/automation";
import { parseTranscriptionSetting, type TranscriptionSetting } from "@/entities/call-settings/records";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { updateCallTranscription } from "@/entities/users/api";
import { userCache } from "@/entities/users/cache";
import { useUserProfileQuery } from "@/entities/users/queries";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { TranscriptionModelPicker } from "@/features/call-settings/TranscriptionModelPicker";
import { transcriptionErrorText } from "@/features/call-settings/transcriptionTexts";
import { useTranscriptionModels } from "@/features/call-settings/useTranscriptionModels";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";
import { SettingsGroup } from "@/shared/ui/settings/SettingsGroup";
import { SettingsRow } from "@/shared/ui/settings/SettingsRow";

/** Who writes down the calls of the chats that the user begins; nothing where the service offers no choice. */
export function CallTranscriptionGroup() {
  const { t } = useI18n();
  const client = useQueryClient();
  const viewerId = useViewerUuid();
  const { isAvailable, catalog, isCatalogUnavailable } = useTranscriptionModels(useActiveWorkspaceId());
  const stored = useUserProfileQuery(isAvailable ? viewerId : null).profile?.callTranscription;
  const [isSaving, setSaving] = useState(false);
  if (!viewerId || !isAvailable || stored === undefined) return null;

  const save = async (chosen: TranscriptionSetting | null) => {
    const show = (value: unknown) => userCache.setCallTranscription(client, viewerId, value);
    const next = transcriptionToWire(chosen);
    setSaving(true);
    show(next);
    try {
      show(await updateCallTranscription(next));
    } catch (error) {
      show(stored);
      userCache.refetchByIdSoon(client, viewerId);
      appToast.error(transcriptionErrorText(error, "Не удалось сохранить настройку"));
    }
    setSaving(false);
  };
  return (
    <SettingsGroup title={t("Расшифровка звонков")}>
      <SettingsRow
        label={t("Модель расшифровки")}
        sub={t("Для ваших новых чатов и команд")}
        align="start"
        control={
          <TranscriptionModelPicker
            value={parseTranscriptionSetting(stored)}
            onChange={(chosen) => void save(chosen)}
            disabled={isSaving}
            className="w-72 max-lg:w-full"
            catalog={catalog}
            isCatalogUnavailable={isCatalogUnavailable}
          />
        }
      />
    </SettingsGroup>
  );
}
