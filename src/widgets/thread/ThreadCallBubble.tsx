import { Phone } from "lucide-react";
import { callStateLabel } from "@/features/call-session/callStateLabels";
import { useShownCall } from "@/features/call-session/useShownCall";
import { useThreadPermissions } from "@/features/conversation/threadData";
import { useThreadSurfaceContext } from "@/features/conversation/threadSurface";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { drawnAfterStart } from "@/shared/lib/react/afterStart";
import { CHAT_HEADER_ROUND_BUTTON_CLASS } from "@/shared/ui/chatStyles";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { enterShownCall } from "@/widgets/lists/enterListedCall";

const FollowCall = drawnAfterStart(() => import("@/features/call-session/FollowCall"));

/** Begins the conversation's call, joins it or leads back to it. */
export function ThreadCallBubble() {
  const { t } = useI18n();
  const shown = useShownCall();
  const { canCall } = useThreadPermissions();
  const isMobile = useThreadSurfaceContext().surface === "mobile";
  if (!shown) return null;
  const label = t(callStateLabel(shown));
  const isLive = shown.callSession !== undefined;
  return (
    <>
      <button
        type="button"
        title={label}
        aria-label={label}
        disabled={!canCall && !isLive}
        onClick={() => enterShownCall(shown.place)}
        className={mergeClassNames(
          CHAT_HEADER_ROUND_BUTTON_CLASS,
          "disabled:opacity-45",
          isMobile && "size-touch border-0 bg-transparent dark:bg-transparent",
          isLive &&
            "border-transparent bg-success-soft text-success hover:bg-success-soft hover:text-success dark:bg-success-soft",
        )}
      >
        <Phone
          aria-hidden
          className={mergeClassNames("size-4", isMobile && "size-5", isLive && "fill-current stroke-none")}
        />
      </button>
      <FollowCall />
    </>
  );
}
