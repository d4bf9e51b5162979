import { useMemo } from "react";
import { CARD_ACTION_MESSAGE_TYPE } from "@/entities/messages/records";
import { useOpenInstallationScreen } from "@/features/apps-opening/openInstallation";
import { useBotInstallationLookup } from "@/features/apps-opening/useBotInstallationLookup";
import { type MessageActs, useOptionalThreadData } from "@/features/conversation/threadData";
import { isAbortError } from "@/shared/lib/async/abort";
import { extractErrorCode } from "@/shared/lib/http/errors";
import { translate } from "@/shared/lib/i18n/translate";
import { isBrowserOffline } from "@/shared/lib/platform/useIsOnline";
import { appToast } from "@/shared/lib/toast";
import type { CardAnswerResult, CardHost } from "./cardHost";

/** The open conversation, as its cards know it. */
export function useThreadCardHost(): CardHost {
  const act = useOptionalThreadData((data) => data.act);
  const apps = useOptionalThreadData(({ people }) => people?.availableApps ?? people?.apps);
  const resolveAppInstallation = useBotInstallationLookup();
  const openScreen = useOpenInstallationScreen();
  return useMemo(
    () => ({
      sendAction: act && ((...answer) => sendCardAnswer(act, ...answer)),
      resolveAppName: (botId) => apps?.find(({ id }) => id === botId)?.name,
      resolveAppInstallation,
      openAppScreen: (installationId, screen) => void openScreen(installationId, screen),
    }),
    [act, apps, resolveAppInstallation, openScreen],
  );
}

async function sendCardAnswer(
  { sendMessage, cancelSend }: Pick<MessageActs, "sendMessage" | "cancelSend">,
  text: string,
  messageId: string,
  marker: string,
): Promise<CardAnswerResult> {
  try {
    await sendMessage({ text, replyToId: messageId, type: CARD_ACTION_MESSAGE_TYPE, clientId: marker });
    return "accepted";
  } catch (error) {
    // The answer would still go out by itself, beside what is chosen meanwhile.
    cancelSend(marker);
    if (isAbortError(error)) return "failed";
    if (extractErrorCode(error) === "NO_DIGITAL_USER_IN_CHAT") return "app-missing";
    console.error("Failed to send card action", error);
    appToast.error(
      isBrowserOffline()
        ? translate("Нет сети — повторите, когда она появится")
        : translate("Не удалось выполнить действие"),
    );
    return "failed";
  }
}
