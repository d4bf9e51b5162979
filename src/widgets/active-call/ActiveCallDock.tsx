import { type LucideIcon, Mic, MicOff, Phone, Volume2, VolumeX } from "lucide-react";
import { useActiveCall, useViewerCallAudioState } from "@/entities/calls/activeCall";
import { CallDuration } from "@/entities/calls/CallDuration";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { openActiveCall } from "./openActiveCall";
import { useCallWindowToggle } from "./useCallWindowToggle";

const BUTTON_CLASS =
  "outline-none transition-colors duration-hover hover:bg-call-hover focus-visible:focus-ring-inside focus-visible:outline-current";

/** The call that the user is in, at the foot of the left column. */
export default function ActiveCallDock() {
  const { t } = useI18n();
  const call = useActiveCall();
  const { isMicMuted, isAudioMuted, isKnown } = useViewerCallAudioState(call);
  if (!call) return null;
  return (
    <div
      data-testid="rail-active-call-dock"
      className="mt-2 mb-3 w-18 shrink-0 overflow-hidden rounded-2xl bg-call text-call-foreground shadow-card"
    >
      {isKnown && (
        <div className="flex h-9 divide-x divide-white/20 border-white/20 border-b">
          <DockToggle what="mic" isMuted={isMicMuted} />
          <DockToggle what="audio" isMuted={isAudioMuted} />
        </div>
      )}
      <button
        type="button"
        data-testid="rail-active-call-plaque"
        title={t("call.open")}
        onClick={() => void openActiveCall(call)}
        className={mergeClassNames(
          "flex h-17 w-full flex-col items-center justify-center gap-1 font-semibold text-xs first:h-18",
          BUTTON_CLASS,
        )}
      >
        <Phone aria-hidden className="size-5 fill-current stroke-none" />
        <span className="sr-only">{t("call.open")},</span>
        <CallDuration call={call} />
      </button>
    </div>
  );
}

const ICONS: Record<"mic" | "audio", { on: LucideIcon; off: LucideIcon }> = {
  mic: { on: Mic, off: MicOff },
  audio: { on: Volume2, off: VolumeX },
};

function DockToggle({ what, ...known }: { what: keyof typeof ICONS; isMuted: boolean }) {
  const { t } = useI18n();
  const [isMuted, toggle] = useCallWindowToggle(`toggle-${what}`, known.isMuted);
  const Icon = ICONS[what][isMuted ? "off" : "on"];
  const label = t(`call.${what}.${isMuted ? "enable" : "disable"}`);
  return (
    <button
      type="button"
      data-testid={`rail-active-call-${what}`}
      aria-label={label}
      title={label}
      onClick={toggle}
      className={mergeClassNames("flex flex-1 items-center justify-center", BUTTON_CLASS)}
    >
      <Icon aria-hidden className="size-4" />
    </button>
  );
}
