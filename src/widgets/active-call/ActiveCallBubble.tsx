import { Phone } from "lucide-react";
import { useRef } from "react";
import { useActiveCall } from "@/entities/calls/activeCall";
import { CallDuration } from "@/entities/calls/CallDuration";
import { type CallEntry, callKey } from "@/entities/calls/store";
import { useHasCallBar, useIsCallBarShown } from "@/features/call-session/shownCallBar";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { useDraggablePosition } from "@/shared/ui/floating-panel/useDraggablePosition";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { keepInFrame } from "./bubbleOffset";
import { openActiveCall } from "./openActiveCall";

/** A finger that presses something is never quite still. */
const SLOP = 8;

/** On narrow screens the call that the user is in floats over every page, save where its bar leads back to it. */
export function ActiveCallBubble() {
  const call = useActiveCall();
  const hasBar = useIsCallBarShown(call);
  return useIsMobileLayout() && call && !hasBar && <Bubble key={callKey(call)} call={call} />;
}

function Bubble({ call }: { call: CallEntry }) {
  const { t } = useI18n();
  const place = useRef<HTMLDivElement>(null);
  // Another call's: it moves the header down.
  const hasBar = useHasCallBar();
  const { dragHandleProps } = useDraggablePosition({
    elementRef: place,
    storageKey: "qlo.call-bubble-offset.v1",
    keepInside: keepInFrame,
    clickSuppressionThreshold: SLOP,
  });
  return (
    <div className="pointer-events-none fixed inset-x-3 top-[max(12px,env(safe-area-inset-top))] bottom-[calc(68px+env(safe-area-inset-bottom))] z-widget">
      <div
        ref={place}
        className={mergeClassNames(
          "group pointer-events-auto absolute top-13 right-0 transition-[top] delay-700 duration-panel ease-out in-[[data-notice]]:top-23",
          hasBar && "mt-10",
        )}
      >
        <button
          type="button"
          data-testid="active-call-bubble"
          title={t("call.open")}
          {...dragHandleProps}
          onClick={() => void openActiveCall(call)}
          className="flex h-touch touch-none select-none items-center gap-2 rounded-full bg-call py-1.5 pr-4 pl-1.5 font-semibold text-call-foreground text-sm shadow-popover outline-none transition-[scale] duration-hover focus-visible:focus-ring group-data-dragging:scale-106"
        >
          <span className="flex size-8 animate-pulse items-center justify-center rounded-full bg-white/20">
            <Phone aria-hidden className="size-4 fill-current stroke-none" />
          </span>
          <span className="sr-only">{t("call.open")},</span>
          <CallDuration call={call} />
        </button>
      </div>
    </div>
  );
}
