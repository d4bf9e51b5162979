/*
 * Fills the general dialog for sharing to chats with a link to an app's screen, taken from a
 * store. The dialog is open as long as the store holds a subject, and closing it goes through the
 * store too.
 */
import { useAppScreenLinkShareStore } from "@/entities/apps/shareRequests";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { ShareToChatsDialog } from "@/widgets/forward/ShareToChatsDialog";
import { useTextShareSender } from "@/widgets/forward/useTextShareSender";

/** Sends a link to a screen of an app into chats. */
export default function AppScreenLinkShareDialog({ teamId }: { teamId: string }) {
  const { t } = useI18n();
  const { subject, close } = useAppScreenLinkShareStore();
  const { start, retry, ...sender } = useTextShareSender(teamId);
  // Without a subject the component still renders, closed, so both parts need a default.
  const { appName: name = "", link = "" } = subject ?? {};
  const text = `${t("Приложение «{{name}}»", { name })}\n${link}`;
  return (
    <ShareToChatsDialog
      teamId={teamId}
      isOpen={subject !== null}
      resetKey={link}
      title={t("Отправить ссылку на экран «{{name}}»", { name })}
      hint={`${t("В чат уйдёт ссылка на этот экран приложения. Откроют её те, у кого есть доступ к приложению.")} ${link}`}
      sender={{
        ...sender,
        // The sender takes the text with each call, while the dialog knows only targets. Both
        // calls are bound to the same text, so a retry sends what the first try did.
        start: (targets) => start(text, targets),
        retry: (target) => retry(text, target),
      }}
      onClose={close}
    />
  );
}
