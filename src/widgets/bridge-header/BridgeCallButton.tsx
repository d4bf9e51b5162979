import { LoaderCircle, Phone } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { HEADER_BUTTON_CLASS } from "./headerButtonClass";
import { useStartBridgeCall } from "./useStartBridgeCall";

/** Calls whoever is outside; where somebody calls already, it leads there. */
export function BridgeCallButton({ bridgeId, dialogId }: { bridgeId: string; dialogId: string }) {
  const { t } = useI18n();
  const { offer, isStarting, start } = useStartBridgeCall(bridgeId, dialogId);
  if (!offer) return null;
  const isLive = offer === "join";
  const label = isLive ? t("Присоединиться к звонку") : t("Позвонить");
  return (
    <button
      type="button"
      title={label}
      aria-label={label}
      disabled={isStarting}
      aria-busy={isStarting}
      onClick={start}
      className={mergeClassNames(
        HEADER_BUTTON_CLASS,
        isLive &&
          "border-transparent bg-success-soft text-success hover:bg-success-soft hover:text-success dark:bg-success-soft",
      )}
    >
      {isStarting ? (
        <LoaderCircle aria-hidden className="animate-spin" />
      ) : (
        <Phone aria-hidden className={isLive ? "fill-current stroke-none" : undefined} />
      )}
    </button>
  );
}
