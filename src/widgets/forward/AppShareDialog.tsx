import { useQueryClient } from "@tanstack/react-query";
import { createShareLink } from "@/entities/apps/api";
import { installedAppsCache } from "@/entities/apps/cache";
import { buildAppShareCardText } from "@/entities/apps/shareCards";
import { type AppShareSubject, useShareInChatStore } from "@/entities/apps/shareRequests";
import { appsErrorText } from "@/entities/apps/texts";
import { sendInto } from "@/features/forward/forwardInto";
import type { ForwardTarget } from "@/features/forward/forwardTargets";
import { useTargetSender } from "@/features/forward/useTargetSender";
import { translate } from "@/shared/lib/i18n/translate";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useLastGiven } from "@/shared/lib/react/useLastGiven";
import { ShareToChatsDialog } from "./ShareToChatsDialog";

/** Lets the people of chats use an installed app. */
export function AppShareDialog({ teamId }: { teamId: string }) {
  const { t } = useI18n();
  const { subject, close } = useShareInChatStore();
  const sender = useAppShareSender(teamId);
  const shown = useLastGiven(subject);
  if (!shown) return null;
  return (
    <ShareToChatsDialog
      teamId={teamId}
      isOpen={subject !== null}
      subject={shown}
      resetKey={shown.appId}
      title={t("Поделиться «{{name}}»", { name: shown.name })}
      hint={t(
        "Участники получат доступ сами — кнопкой в сообщении. Выход из чата или команды снимает доступ.",
      )}
      sender={sender}
      onClose={close}
    />
  );
}

/** Each chat gets a link of its own, so that one can be taken back alone. */
function useAppShareSender(teamId: string) {
  const client = useQueryClient();
  return useTargetSender(
    async ({ appId, name, description, appGlobalId }: AppShareSubject, target) => {
      const { key } = await createShareLink(teamId, appId, shareTargetOf(target));
      void client.invalidateQueries({ queryKey: installedAppsCache.keys.shareLinks(appId) });
      const text = buildAppShareCardText({ name, key, description, appGlobalId });
      return [sendInto(teamId, target, { text })];
    },
    (error) => appsErrorText(error, translate("Не удалось отправить")),
  );
}

function shareTargetOf(target: ForwardTarget): Parameters<typeof createShareLink>[2] {
  if (target.kind === "chat") {
    return { kind: target.isGroup ? "GROUP_CHAT" : "PERSONAL_CHAT", id: target.threadId };
  }
  return { kind: "STREAM_THREAD", id: target.threadId, streamId: target.streamId };
}
