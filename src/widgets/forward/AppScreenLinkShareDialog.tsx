import { useAppScreenLinkShareStore } from "@/entities/apps/shareRequests";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useLastGiven } from "@/shared/lib/react/useLastGiven";
import { ShareToChatsDialog } from "./ShareToChatsDialog";
import { useTextShareSender } from "./useTextShareSender";

/** Sends a link to a screen of an app into chats. */
export function AppScreenLinkShareDialog({ teamId }: { teamId: string }) {
  const { t } = useI18n();
  const { subject, close } = useAppScreenLinkShareStore();
  const sender = useTextShareSender(teamId);
  const shown = useLastGiven(subject);
  if (!shown) return null;
  const { appName: name, link } = shown;
  const hint = t(
    "В чат уйдёт ссылка на этот экран приложения. Откроют её те, у кого есть доступ к приложению.",
  );
  return (
    <ShareToChatsDialog
      teamId={teamId}
      isOpen={subject !== null}
      subject={`${t("Приложение «{{name}}»", { name })}\n${link}`}
      resetKey={link}
      title={t("Отправить ссылку на экран «{{name}}»", { name })}
      hint={`${hint} ${link}`}
      sender={sender}
      onClose={close}
    />
  );
}
