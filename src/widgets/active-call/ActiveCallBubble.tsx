import { Phone } from "lucide-react";
import { useActiveCall } from "@/entities/calls/activeCall";
import { CallDuration } from "@/entities/calls/CallDuration";
import type { CallEntry } from "@/entities/calls/store";
import { useDraggable } from "@/shared/lib/gestures/useDraggable";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { keepInFrame } from "./bubbleOffset";
import { openActiveCall } from "./openActiveCall";

const PLACE = { storageKey: "qlo.call-bubble-offset.v1", keepInside: keepInFrame };

/** On narrow screens the call that the user is in floats over every page. */
export function ActiveCallBubble() {
  const call = useActiveCall();
  return useIsMobileLayout() && call && <Bubble key={call.threadId} call={call} />;
}

function Bubble({ call }: { call: CallEntry }) {
  const { t } = useI18n();
  const { ref, isDragging, wasDragged, handlers } = useDraggable<HTMLButtonElement>(PLACE);
  return (
    <div className="pointer-events-none fixed inset-x-3 top-[max(12px,env(safe-area-inset-top))] bottom-[calc(68px+env(safe-area-inset-bottom))] z-widget">
      <button
        ref={ref}
        type="button"
        data-testid="active-call-bubble"
        title={t("call.open")}
        {...handlers}
        onClick={({ detail }) => {
          const isByKeyboard = detail === 0;
          if (isByKeyboard || !wasDragged()) void openActiveCall(call);
        }}
        className={mergeClassNames(
          "pointer-events-auto absolute bottom-0 left-0 flex translate-x-(--drag-x) translate-y-(--drag-y) h-touch touch-none select-none items-center gap-2 rounded-full bg-call py-1.5 pr-4 pl-1.5 font-semibold text-call-foreground text-sm shadow-popover outline-none transition-[scale] duration-hover focus-visible:focus-ring",
          isDragging && "scale-106",
        )}
      >
        <span className="flex size-8 animate-pulse items-center justify-center rounded-full bg-white/20">
          <Phone aria-hidden className="size-4 fill-current stroke-none" />
        </span>
        <span className="sr-only">{t("call.open")},</span>
        <CallDuration call={call} />
      </button>
    </div>
  );
}
