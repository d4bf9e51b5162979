import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { teamCache } from "@/entities/teams/cache";
import type { Team } from "@/entities/teams/records";
import { getTeam, updateTeam } from "@/entities/teams/settingsApi";
import { useTeamsStore } from "@/entities/teams/store";
import { uploadErrorText } from "@/entities/uploads/texts";
import { isAbortError } from "@/shared/lib/async/abort";
import { failureText } from "@/shared/lib/http/failureText";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { bustImageCache } from "@/shared/lib/media-cache/bustImageCache";
import { useItemEdits } from "@/shared/lib/merge/useItemEdits";
import { OWN_ERROR_MUTATION } from "@/shared/lib/query/ownErrorMutation";
import { createTextValidator } from "@/shared/lib/text/validators";
import { appToast } from "@/shared/lib/toast";
import { AvatarUploader } from "@/shared/ui/avatar/AvatarUploader";
import { SettingsCard, SettingsSection } from "@/shared/ui/settings/SettingsCard";
import { UnsavedChangesBar } from "@/shared/ui/settings/UnsavedChangesBar";
import { useCenteredFixedStyle } from "@/shared/ui/settings/useCenteredFixedStyle";
import { TextareaField } from "@/shared/ui/TextareaField";
import { ValidatedTextField } from "@/shared/ui/ValidatedTextField";

const NAME_MAX_LENGTH = 50;

const textsOf = ({ name, description }: Team) => ({ name, description });

export function TeamProfileCard({ team }: { team: Team }) {
  const { t } = useI18n();
  const client = useQueryClient();
  const { values, isChanged, change, discard, join, settle } = useItemEdits(textsOf(team), {
    keptAs: `${team.id} profile`,
  });
  const [picked, setPicked] = useState<{ file: File; over: string | null }>();
  const [cancelled, setCancelled] = useState(0);
  const { containerRef, style } = useCenteredFixedStyle();
  const checkName = createTextValidator({
    maxLength: NAME_MAX_LENGTH,
    requiredMessage: t("Название не может быть пустым"),
  });

  const { mutate, isPending } = useMutation({
    ...OWN_ERROR_MUTATION,
    async mutationFn() {
      const joined = join(textsOf(await getTeam(team.id)));
      const texts = { ...joined, name: joined.name.trim() };
      const { avatarUrl } = await updateTeam({ id: team.id, ...texts, avatar: picked?.file });
      settle(texts);
      // Another one may have been chosen meanwhile.
      setPicked((now) => (now === picked ? undefined : now));
      // The answer may tell only of what was changed.
      return { ...texts, ...(avatarUrl && { avatarUrl: bustImageCache(avatarUrl) }) };
    },
    async onSuccess(saved) {
      // An answer that is on its way would show the old name again.
      await client.cancelQueries({ queryKey: teamCache.keys.team(team.id) });
      teamCache.applyTeamPatch(client, team.id, saved);
      const { description: _, ...look } = saved;
      useTeamsStore.getState().change(team.id, look);
      appToast.success(t("Тима сохранена"));
    },
    onError(error) {
      if (isAbortError(error)) return;
      appToast.error(uploadErrorText(error, failureText(error, t("Ошибка при сохранении тимы"))));
    },
  });
  const cancel = () => {
    discard();
    setPicked(undefined);
    setCancelled((count) => count + 1);
  };

  return (
    <div ref={containerRef}>
      <SettingsCard>
        <SettingsSection id="teamName" title={t("Название")} subtitle={t("Название вашей тимы")}>
          <ValidatedTextField
            aria-label={t("Название тимы")}
            placeholder={t("Название тимы")}
            maxLength={NAME_MAX_LENGTH}
            value={values.name}
            validate={checkName}
            onValueChange={(name) => change({ name })}
          />
        </SettingsSection>
        <SettingsSection id="teamDescription" title={t("Описание")} subtitle={t("Краткое описание тимы")}>
          <TextareaField
            aria-label={t("Описание")}
            value={values.description}
            onValueChange={(description) => change({ description })}
          />
        </SettingsSection>
        <SettingsSection
          id="teamAvatar"
          title={t("Аватар тимы")}
          subtitle={t("Нажмите для загрузки изображения")}
          aside={
            <AvatarUploader
              key={cancelled}
              shape="square"
              // What somebody else saves meanwhile doesn't take the place of the one that was picked.
              initialAvatar={picked ? picked.over : team.avatarUrl}
              onDrop={(file, error) => {
                if (file) setPicked({ file, over: picked ? picked.over : team.avatarUrl });
                else if (error) appToast.error(error);
              }}
            />
          }
        />
      </SettingsCard>
      {(isChanged || picked) && (
        <UnsavedChangesBar
          style={style}
          isSaving={isPending}
          disableSave={checkName(values.name) !== true}
          onSave={() => mutate()}
          onCancel={cancel}
        />
      )}
    </div>
  );
}
