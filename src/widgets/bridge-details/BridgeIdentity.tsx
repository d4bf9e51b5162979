/*
 * Heads the panel with the picture, the name and the member count of a bridge, and lets those with
 * the right change the first two. Renaming and setting the picture are separate mutations, each
 * with its own pending state and error. A new name is shown while its request still runs; a new
 * picture is only marked as being saved. The error of a rename goes to the title, that of the
 * picture stands at the end of the header.
 */
import { usePatchBridge, useSetBridgeAvatar } from "@/entities/bridges/mutations";
import { type Bridge, hasMemberOperations } from "@/entities/bridges/records";
import { bridgeAvatarErrorText } from "@/entities/bridges/texts";
import { useOnlineMemberCount } from "@/entities/team-overview/online";
import { isAbortError } from "@/shared/lib/async/abort";
import { formatParticipantCount } from "@/shared/lib/format/participantCount";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { AppAvatar } from "@/shared/ui/avatar/AppAvatar";
import { Button } from "@/shared/ui/Button";
import { CameraButton } from "@/widgets/thread-details/CameraButton";
import { DetailsHeader } from "@/widgets/thread-details/DetailsHeader";
import { EditableTitle } from "@/widgets/thread-details/EditableTitle";
import { usePhotoChoice } from "@/widgets/thread-details/usePhotoChoice";
import { bridgeSaveErrorText } from "./saveErrorText";

interface BridgeIdentityProps {
  bridge: Bridge;
  /** For a bridge without a picture of its own. */
  appAvatarUrl?: string | null;
  canManage: boolean;
}

/** The picture and the name of a bridge, and how many are in it. */
export function BridgeIdentity({ bridge, appAvatarUrl, canManage }: BridgeIdentityProps) {
  const { t } = useI18n();
  const { id, name = "", appId, avatarUrl, users, digitalUsers = [] } = bridge;
  // Hooks can't be skipped, so without a member list an empty one is counted; the subtitle then
  // stays empty and doesn't claim zero members.
  const online = useOnlineMemberCount(users?.map((user) => user.id) ?? []);
  // Apps count in the total but not among those online: 3 people and 2 apps give 5.
  const subtitle = users ? formatParticipantCount(users.length + digitalUsers.length, online) : "";
  const rename = usePatchBridge(id);
  // Holds only while the request runs. Afterwards the bridge record decides again, so a refused
  // name gives way to the old one.
  const newName = rename.isPending ? rename.variables.name : undefined;
  // Resolves to the text of the error, or to null when there is none, and doesn't reject when the
  // request fails. An empty title isn't sent and isn't an error.
  const saveName = async (title: string | null) => {
    if (!title) return null;
    try {
      await rename.mutateAsync({ name: title });
      return null;
    } catch (error) {
      return bridgeSaveErrorText(error);
    }
  };

  // Stricter than renaming, which needs only `canManage`. The button that removes the picture also
  // wants an `avatarUrl` of the bridge's own, so a picture lent by the app can't be removed here.
  const canEditPicture = canManage && hasMemberOperations(bridge);
  const { mutate: savePicture, isPending, error, variables } = useSetBridgeAvatar(id);
  const { choosePhoto, chooser } = usePhotoChoice({ label: t("Изображение моста"), onDone: savePicture });
  // `variables` is what the last call was given: null when the picture was to go, so the text fits
  // the action that failed. It is used only when the error has no text of its own.
  const failure = variables ? t("Не удалось сохранить изображение") : t("Не удалось убрать изображение");
  return (
    <>
      <DetailsHeader
        label={t("О мосте")}
        name={name}
        about={subtitle}
        picture={
          <AppAvatar
            appId={appId ?? id}
            avatarUrl={avatarUrl || appAvatarUrl}
            fallbackName={name}
            className="size-full rounded-full"
            iconClassName="text-4xl"
          />
        }
        mark={
          canEditPicture && (
            <CameraButton
              label={avatarUrl ? t("Сменить изображение моста") : t("Загрузить изображение моста")}
              disabled={isPending}
              onClick={choosePhoto}
            />
          )
        }
        isSaving={isPending}
      >
        <EditableTitle
          name={newName ?? name}
          label={t("Название моста")}
          canEdit={canManage}
          subtitle={subtitle}
          save={saveName}
          isPending={rename.isPending}
          error={rename.error && bridgeSaveErrorText(rename.error)}
        />
        {canEditPicture && avatarUrl && (
          <Button
            variant="link"
            size="sm"
            disabled={isPending}
            className="text-xs"
            onClick={() => savePicture(null)}
          >
            {t("Убрать изображение")}
          </Button>
        )}
        {canEditPicture && error && !isAbortError(error) && (
          <p role="alert" className="text-center text-destructive text-xs">
            {bridgeAvatarErrorText(error) ?? failure}
          </p>
        )}
      </DetailsHeader>
      {canEditPicture && chooser}
    </>
  );
}
