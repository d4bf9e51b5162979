import { usePressBridgeButton } from "@/entities/bridges/mutations";
import { bridgeButtonErrorText } from "@/entities/bridges/texts";
import { translate } from "@/shared/lib/i18n/translate";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";

/** Of a message, or of the whole dialog. Gives what to tell the user when it didn't work. */
export function usePressButton({ bridgeId, dialogId }: { bridgeId: string; dialogId: string }) {
  const { mutateAsync } = usePressBridgeButton(bridgeId);
  return useStableCallback(async (buttonId: string, messageId: string | null): Promise<string | null> => {
    try {
      await mutateAsync({ dialogId, buttonId, messageId });
      return null;
    } catch (error) {
      return bridgeButtonErrorText(error) ?? translate("Не удалось выполнить действие");
    }
  });
}
