import { type LucideIcon, Megaphone, Users } from "lucide-react";
import { useStreamTitle } from "@/entities/streams/useStreamTitle";
import { useIsPublishing } from "@/features/message-actions/publishingStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";

/** While the message is on its way to outside channels. */
export function PublishingNote({ messageId }: { messageId: string }) {
  const { t } = useI18n();
  return useIsPublishing(messageId) ? <Note Icon={Megaphone} text={t("Публикуется…")} /> : null;
}

/** A message in a chat of several streams that only one of them sees. */
export function TeamVisibilityNote({ teamId, streamId }: { teamId: string | undefined; streamId: string }) {
  const { t } = useI18n();
  const stream = useStreamTitle(teamId, streamId);
  return (
    <Note
      Icon={Users}
      text={stream ? t("Видно только команде «{{stream}}»", { stream }) : t("Видно только своей команде")}
    />
  );
}

function Note({ Icon, text }: { Icon: LucideIcon; text: string }) {
  return (
    <span className="mt-1 flex items-center gap-1 text-bubble-meta text-tiny">
      <Icon aria-hidden className="size-3" />
      {text}
    </span>
  );
}
