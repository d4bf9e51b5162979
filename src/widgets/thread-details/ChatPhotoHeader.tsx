import { Camera, UsersRound } from "lucide-react";
import { useChatAvatarMutation } from "@/entities/chats/useChatAvatarMutation";
import { useOnlineMemberCount } from "@/entities/team-overview/online";
import { isDirectChat } from "@/entities/team-overview/peers";
import { isGroupChat } from "@/entities/threads/kinds";
import { useThreadCallbacks } from "@/features/conversation/threadCallbacks";
import { useThreadData } from "@/features/conversation/threadData";
import { formatParticipantCount } from "@/shared/lib/format/participantCount";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { isSafeMediaUrl } from "@/shared/lib/safeUrl";
import { CAMERA_CLASS, CameraButton } from "./CameraButton";
import { ChatTitle } from "./ChatTitle";
import { DetailsHeader } from "./DetailsHeader";
import { usePhotoChoice } from "./usePhotoChoice";

const NOBODY: never[] = [];

const NO_PHOTO_CLASS =
  "flex size-full items-center justify-center rounded-[inherit] bg-muted text-muted-foreground";

/** The photo and the name of a group, for those who may to change. */
export function ChatPhotoHeader() {
  const thread = useThreadData(({ about }) => about);
  return isGroupChat(thread) && !isDirectChat(thread) ? <GroupHeader /> : null;
}

function GroupHeader() {
  const { t } = useI18n();
  const { teamId, id, resource, name, avatarUrl } = useThreadData(({ about }) => about);
  const { participants = NOBODY, apps = NOBODY } = useThreadData(({ people }) => people) ?? {};
  const canEdit = useThreadCallbacks().canManageThread !== false && Boolean(teamId);
  const onlineCount = useOnlineMemberCount(participants.map((person) => person.id));
  const subtitle = formatParticipantCount(participants.length + apps.length, onlineCount);
  const { save, isPending } = useChatAvatarMutation(teamId, id, resource);
  const { choosePhoto, chooser } = usePhotoChoice({ label: t("Аватар чата"), onDone: save });
  const src = avatarUrl && isSafeMediaUrl(avatarUrl) ? avatarUrl : null;
  const people = <UsersRound aria-hidden className="size-9" strokeWidth={1.5} />;
  return (
    <>
      <DetailsHeader
        label={t("О чате")}
        name={name}
        about={subtitle}
        photo={{ src, expandLabel: t("Развернуть фото чата"), collapseLabel: t("Свернуть фото чата") }}
        picture={
          canEdit ? (
            <button
              type="button"
              title={t("Добавить фото чата")}
              aria-label={t("Добавить фото чата")}
              disabled={isPending}
              onClick={choosePhoto}
              className={`${NO_PHOTO_CLASS} border border-input border-dashed outline-none transition-colors duration-hover hover:text-foreground focus-visible:focus-ring`}
            >
              {people}
              {!isPending && (
                <span className={CAMERA_CLASS}>
                  <Camera aria-hidden className="size-4" />
                </span>
              )}
            </button>
          ) : (
            <span className={NO_PHOTO_CLASS}>{people}</span>
          )
        }
        mark={
          canEdit &&
          src && <CameraButton label={t("Сменить фото")} disabled={isPending} onClick={choosePhoto} />
        }
        isSaving={isPending}
        onReplace={canEdit ? choosePhoto : undefined}
      >
        <ChatTitle canEdit={canEdit} subtitle={subtitle} />
      </DetailsHeader>
      {canEdit && chooser}
    </>
  );
}
