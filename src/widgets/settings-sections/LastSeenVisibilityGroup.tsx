/*
 * Lets the viewer choose who sees the time of their last visit. The shown value lives in the user
 * cache rather than in local state: a choice is written there at once, then replaced by the
 * service's answer or rolled back on failure. The control is disabled while a save is running.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { updateLastSeenVisibility } from "@/entities/users/api";
import { userCache } from "@/entities/users/cache";
import { useUserProfileQuery } from "@/entities/users/queries";
import type { LastSeenVisibility } from "@/entities/users/records";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { failureText } from "@/shared/lib/http/failureText";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";
import { SegmentedChoice } from "@/shared/ui/settings/SegmentedChoice";
import { SettingsGroup } from "@/shared/ui/settings/SettingsGroup";
import { SettingsRow } from "@/shared/ui/settings/SettingsRow";

const OPTIONS: readonly { value: LastSeenVisibility; text: string }[] = [
  { value: "EVERYONE", text: "Все" },
  { value: "CONTACTS", text: "Контакты" },
  { value: "NOBODY", text: "Никто" },
];

/** Nothing where the service doesn't offer the choice. */
export function LastSeenVisibilityGroup() {
  const { t } = useI18n();
  const client = useQueryClient();
  const viewerId = useViewerUuid();
  const visibility = useUserProfileQuery(viewerId).profile?.lastSeenVisibility;
  const [isSaving, setIsSaving] = useState(false);
  // Stands after the hooks, since React needs them called in the same order on each render.
  if (!viewerId || !visibility) return null;

  const save = async (chosen: LastSeenVisibility) => {
    const show = (value: LastSeenVisibility) => userCache.setLastSeenVisibility(client, viewerId, value);
    setIsSaving(true);
    show(chosen);
    try {
      // The service's answer is what stays in the cache, even if it differs from the chosen value.
      show(await updateLastSeenVisibility(chosen));
    } catch (error) {
      // Here visibility is still the value from the render in which the choice was made, so it
      // restores the old one. The refetch then brings the cache back in line with the service.
      show(visibility);
      userCache.refetchByIdSoon(client, viewerId);
      appToast.error(failureText(error, t("Не удалось сохранить настройку")));
    }
    setIsSaving(false);
  };

  const label = t("Время последнего визита");
  return (
    <SettingsGroup title={t("Конфиденциальность")}>
      <SettingsRow
        label={label}
        sub={t("Кто видит, когда вы были в сети. Сам статус «в сети» видят все")}
        align="start"
        control={
          <SegmentedChoice
            label={label}
            options={OPTIONS.map(({ value, text }) => ({ value, text: t(text) }))}
            value={visibility}
            disabled={isSaving}
            onChange={(chosen) => void save(chosen)}
          />
        }
      />
    </SettingsGroup>
  );
}
