import { Phone } from "lucide-react";
import { callStateLabel } from "@/features/call-session/callStateLabels";
import { useCallControls } from "@/features/call-session/useCallControls";
import { useFollowCall } from "@/features/call-session/useFollowCall";
import { useThreadPermissions } from "@/features/conversation/threadData";
import { useThreadSurfaceContext } from "@/features/conversation/threadSurface";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { CHAT_HEADER_ROUND_BUTTON_CLASS } from "@/shared/ui/chatStyles";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

/** Begins the conversation's call, joins it or leads back to it. */
export default function ThreadCallBubble() {
  const { t } = useI18n();
  const controls = useCallControls();
  const { canCall } = useThreadPermissions();
  const isMobile = useThreadSurfaceContext().surface === "mobile";
  useFollowCall();
  if (!controls) return null;
  const label = t(callStateLabel(controls));
  const isLive = controls.callSession !== undefined;
  return (
    <button
      type="button"
      title={label}
      aria-label={label}
      disabled={!canCall && !isLive}
      onClick={controls.connectToCall}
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
  );
}
