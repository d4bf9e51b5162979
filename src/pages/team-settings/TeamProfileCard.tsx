import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { updateTeam } from "@/entities/teams/api";
import { teamCache } from "@/entities/teams/cache";
import type { Team } from "@/entities/teams/records";
import { useTeamsStore } from "@/entities/teams/store";
import { uploadErrorText } from "@/entities/uploads/texts";
import { isAbortError } from "@/shared/lib/async/abort";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { bustImageCache } from "@/shared/lib/media-cache/bustImageCache";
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

/** Only what was changed here: the rest follows what others save. */
interface Edits {
  name?: string;
  description?: string;
  avatar?: File;
}

export function TeamProfileCard({ team }: { team: Team }) {
  const { t } = useI18n();
  const client = useQueryClient();
  const [edits, setEdits] = useState<Edits>({});
  const [cancelled, setCancelled] = useState(0);
  const { containerRef, style } = useCenteredFixedStyle();
  const { name = team.name, description = team.description, avatar } = edits;
  const isDirty =
    name.trim() !== team.name.trim() || description !== team.description || avatar !== undefined;
  const checkName = createTextValidator({
    maxLength: NAME_MAX_LENGTH,
    requiredMessage: t("Название не может быть пустым"),
  });

  const { mutate, isPending } = useMutation({
    ...OWN_ERROR_MUTATION,
    mutationFn: (sent: Edits) => updateTeam({ id: team.id, ...sent, name: sent.name?.trim() }),
    onSuccess(saved, sent) {
      const look = {
        name: sent.name?.trim() ?? team.name,
        avatarUrl: saved.avatarUrl && bustImageCache(saved.avatarUrl),
      };
      const { description = team.description } = sent;
      teamCache.applyTeamPatch(client, team.id, { ...look, description });
      useTeamsStore.getState().change(team.id, { ...look, avatarUrl: look.avatarUrl ?? undefined });
      // What was typed meanwhile stays.
      setEdits((now) => ({
        name: now.name === sent.name ? undefined : now.name,
        description: now.description === sent.description ? undefined : now.description,
        avatar: now.avatar === sent.avatar ? undefined : now.avatar,
      }));
      appToast.success(t("Тима сохранена"));
    },
    onError(error) {
      if (!isAbortError(error)) appToast.error(uploadErrorText(error, t("Ошибка при сохранении тимы")));
    },
  });
  const cancel = () => {
    setEdits({});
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
            value={name}
            validate={checkName}
            onValueChange={(name) => setEdits((now) => ({ ...now, name }))}
          />
        </SettingsSection>
        <SettingsSection id="teamDescription" title={t("Описание")} subtitle={t("Краткое описание тимы")}>
          <TextareaField
            aria-label={t("Описание")}
            value={description}
            onValueChange={(description) => setEdits((now) => ({ ...now, description }))}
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
              initialAvatar={team.avatarUrl}
              onDrop={(avatar, error) => {
                if (avatar) setEdits((now) => ({ ...now, avatar }));
                else if (error) appToast.error(error);
              }}
            />
          }
        />
      </SettingsCard>
      {isDirty && (
        <UnsavedChangesBar
          style={style}
          isSaving={isPending}
          disableSave={checkName(name) !== true}
          onSave={() => mutate(edits)}
          onCancel={cancel}
        />
      )}
    </div>
  );
}
