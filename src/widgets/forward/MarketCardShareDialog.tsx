/*
 * Shows the sharing dialog for the app held in a shared store and sends the card built from it as
 * plain text.
 */
import { buildMarketCardText } from "@/entities/apps/shareCards";
import { useMarketCardShareStore } from "@/entities/apps/shareRequests";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useLastGiven } from "@/shared/lib/react/useLastGiven";
import { ShareToChatsDialog } from "./ShareToChatsDialog";
import { useTextShareSender } from "./useTextShareSender";

/** Recommends an app of the market in chats. */
export function MarketCardShareDialog({ teamId }: { teamId: string }) {
  const { t } = useI18n();
  const { subject, close } = useMarketCardShareStore();
  const sender = useTextShareSender(teamId);
  // Opening follows `subject`, the contents follow `shown`: the dialog can be rendered closed and
  // still have its title and text.
  const shown = useLastGiven(subject);
  // Without an app there is no name or card to build. The hooks stand above this return, because
  // their order must not change between renders.
  if (!shown) return null;
  const { name, appGlobalId } = shown;
  return (
    <ShareToChatsDialog
      teamId={teamId}
      isOpen={subject !== null}
      subject={buildMarketCardText(shown)}
      resetKey={appGlobalId}
      title={t("Отправить «{{name}}»", { name })}
      hint={t("В чат уйдёт карточка приложения из маркетплейса — каждый поставит себе свою копию.")}
      sender={sender}
      onClose={close}
    />
  );
}
