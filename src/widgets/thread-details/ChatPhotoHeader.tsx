import { Camera, LoaderCircle, UsersRound } from "lucide-react";
import { useRef, useState } from "react";
import { useChatAvatarMutation } from "@/entities/chats/useChatAvatarMutation";
import { useOnlineMemberCount } from "@/entities/team-overview/online";
import { isDirectChat } from "@/entities/team-overview/peers";
import { isGroupChat } from "@/entities/threads/kinds";
import { useThreadCallbacks } from "@/features/conversation/threadCallbacks";
import { useThreadData } from "@/features/conversation/threadData";
import { formatParticipantCount } from "@/shared/lib/format/participantCount";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { isSafeMediaUrl } from "@/shared/lib/safeUrl";
import { AvatarCropDialog } from "@/shared/ui/avatar/AvatarCropDialog";
import { ChatTitle } from "./ChatTitle";
import { ExpandablePhoto, PHOTO_BUTTON_CLASS, PhotoFrame } from "./ExpandablePhoto";
import { PhotoViewer } from "./PhotoViewer";

const NOBODY: never[] = [];
const PHOTO_TYPES = "image/jpeg,image/png,image/webp";

const NO_PHOTO_CLASS =
  "flex size-full items-center justify-center rounded-[inherit] bg-muted text-muted-foreground";
/** The small camera at the photo's edge. */
const BADGE_CLASS =
  "absolute right-0 bottom-0 flex size-8 items-center justify-center rounded-full bg-popover text-muted-foreground shadow-popover";

/** The photo and the name of a group, for those who may to change. */
export function ChatPhotoHeader() {
  const thread = useThreadData(({ about }) => about);
  return isGroupChat(thread) && !isDirectChat(thread) ? <GroupHeader /> : null;
}

function GroupHeader() {
  const { t } = useI18n();
  const thread = useThreadData(({ about }) => about);
  const { teamId, id, resource, name, avatarUrl } = thread;
  const { participants = NOBODY, apps = NOBODY } = useThreadData(({ people }) => people) ?? {};
  const canEdit = useThreadCallbacks().canManageThread !== false && Boolean(teamId);
  const onlineCount = useOnlineMemberCount(participants.map((person) => person.id));
  const subtitle = formatParticipantCount(participants.length + apps.length, onlineCount);

  const photo = avatarUrl && isSafeMediaUrl(avatarUrl) ? avatarUrl : null;
  const { save, isPending } = useChatAvatarMutation(teamId, id, resource);
  const [wantsLarge, setWantsLarge] = useState(false);
  const isExpanded = wantsLarge && photo !== null;
  const [isViewerOpen, setViewerOpen] = useState(false);
  const [picked, setPicked] = useState<File | null>(null);
  const chooser = useRef<HTMLInputElement>(null);
  const pickPhoto = () => {
    setViewerOpen(false);
    chooser.current?.click();
  };

  const people = <UsersRound aria-hidden className="size-9" strokeWidth={1.5} />;
  const badge = canEdit && !isExpanded && (
    <button
      type="button"
      title={t("Сменить фото")}
      aria-label={t("Сменить фото")}
      disabled={isPending}
      onClick={pickPhoto}
      className={`${BADGE_CLASS} outline-none transition-colors duration-hover hover:text-foreground focus-visible:focus-ring disabled:opacity-45 max-md:after:absolute max-md:after:-inset-1.5`}
    >
      <Camera aria-hidden className="size-4" />
    </button>
  );
  const spinner = isPending && (
    <span
      role="status"
      aria-label={t("Загрузка")}
      className="pointer-events-none absolute inset-0 flex items-center justify-center rounded-[inherit] bg-black/45 text-white"
    >
      <LoaderCircle aria-hidden className="size-6 animate-spin" />
    </span>
  );

  return (
    <section aria-label={t("О чате")}>
      <div className="flex flex-col items-center pt-2.5">
        {photo ? (
          <ExpandablePhoto
            src={photo}
            isExpanded={isExpanded}
            onToggle={() => setWantsLarge(!isExpanded)}
            expandLabel={t("Развернуть фото чата")}
            collapseLabel={t("Свернуть фото чата")}
            name={name}
            about={subtitle}
            actions={
              canEdit && (
                <button type="button" disabled={isPending} onClick={pickPhoto} className={PHOTO_BUTTON_CLASS}>
                  <Camera aria-hidden />
                  {t("Сменить")}
                </button>
              )
            }
            onOpenViewer={() => setViewerOpen(true)}
          >
            {spinner}
            {badge}
          </ExpandablePhoto>
        ) : (
          <PhotoFrame>
            {canEdit ? (
              <button
                type="button"
                title={t("Добавить фото чата")}
                aria-label={t("Добавить фото чата")}
                disabled={isPending}
                onClick={pickPhoto}
                className={`${NO_PHOTO_CLASS} border border-input border-dashed outline-none transition-colors duration-hover hover:text-foreground focus-visible:focus-ring`}
              >
                {people}
                {!isPending && (
                  <span className={BADGE_CLASS}>
                    <Camera aria-hidden className="size-4" />
                  </span>
                )}
              </button>
            ) : (
              <span className={NO_PHOTO_CLASS}>{people}</span>
            )}
            {spinner}
          </PhotoFrame>
        )}
        {!isExpanded && <ChatTitle canEdit={canEdit} subtitle={subtitle} />}
      </div>
      {canEdit && (
        <input
          ref={chooser}
          type="file"
          hidden
          accept={PHOTO_TYPES}
          aria-label={t("Аватар чата")}
          onChange={({ target }) => {
            setPicked(target.files?.[0] ?? null);
            // The same file can then be chosen once more.
            target.value = "";
          }}
        />
      )}
      {picked && (
        <AvatarCropDialog
          file={picked}
          onCancel={() => setPicked(null)}
          onDone={(cropped) => {
            setPicked(null);
            save(cropped);
          }}
        />
      )}
      {photo && (
        <PhotoViewer
          open={isViewerOpen}
          onOpenChange={setViewerOpen}
          src={photo}
          title={name}
          onReplace={canEdit ? pickPhoto : undefined}
        />
      )}
    </section>
  );
}
