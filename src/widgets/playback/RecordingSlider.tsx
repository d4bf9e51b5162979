import { type KeyboardEvent, type ReactNode, useState } from "react";
import type { CallRecording } from "@/features/playback/callRecording";
import { phraseAt, speakersAt } from "@/features/playback/recordingLookups";
import { type TimelineScale, xToTime } from "@/features/playback/timelineScale";
import { formatDurationClock, formatSpanTime } from "@/shared/lib/format/duration";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { speakerName } from "./callTexts";

const HOVER_CARD_WIDTH_PX = 252;
const HOVER_CARD_OVERHANG_PX = 40;
const STEP_MS = 5000;
const LONG_STEP_MS = 30_000;

interface SliderKeys {
  t: number;
  /** Where the recording begins. */
  start: number;
  duration: number;
  onSeek: (t: number) => void;
  onToggle?: () => void;
}

export const recordingSliderKeyHandler =
  ({ t, start, duration, onSeek, onToggle }: SliderKeys) =>
  (event: Pick<KeyboardEvent, "key" | "shiftKey" | "preventDefault">): void => {
    const step = event.shiftKey ? LONG_STEP_MS : STEP_MS;
    const acts: Record<string, (() => void) | undefined> = {
      ArrowRight: () => onSeek(Math.min(duration, t + step)),
      ArrowLeft: () => onSeek(Math.max(0, t - step)),
      Home: () => onSeek(start),
      End: () => onSeek(duration),
      " ": onToggle,
    };
    const act = acts[{ ArrowUp: "ArrowRight", ArrowDown: "ArrowLeft", Enter: " " }[event.key] ?? event.key];
    if (!act) return;
    event.preventDefault();
    act();
  };

interface RecordingSliderProps extends Omit<SliderKeys, "duration" | "start"> {
  recording: CallRecording;
  scale: TimelineScale;
  /** From the left edge of the element to the beginning of the scale. */
  padding?: number;
  children: ReactNode;
  className?: string;
  onPointerEnter?: () => void;
}

/** The timeline of a call: leads to any place in it, and tells who says what there. */
export function RecordingSlider({
  recording,
  scale,
  padding = 0,
  t,
  onSeek,
  onToggle,
  children,
  className,
  onPointerEnter,
}: RecordingSliderProps) {
  const { t: text } = useI18n();
  const [hoverX, setHoverX] = useState<number | null>(null);
  const { duration, windows } = recording;
  const position = Math.max(0, t);
  const xOf = ({ clientX, currentTarget }: { clientX: number; currentTarget: Element }) =>
    clientX - currentTarget.getBoundingClientRect().left - padding;
  return (
    <div
      role="slider"
      tabIndex={0}
      aria-label={text("Запись звонка")}
      aria-valuemin={0}
      aria-valuemax={Math.round(duration / 1000)}
      aria-valuenow={Math.round(position / 1000)}
      aria-valuetext={formatDurationClock(position)}
      className={mergeClassNames("relative cursor-pointer outline-none focus-visible:focus-ring", className)}
      onKeyDown={recordingSliderKeyHandler({
        t: position,
        start: windows[0]?.[0] ?? 0,
        duration,
        onSeek,
        onToggle,
      })}
      onClick={(event) => onSeek(xToTime(scale, xOf(event)).t)}
      onPointerEnter={onPointerEnter}
      onPointerMove={(event) => event.pointerType === "mouse" && setHoverX(xOf(event))}
      onPointerLeave={() => setHoverX(null)}
    >
      {children}
      {hoverX !== null && (
        <HoverCard
          recording={recording}
          scale={scale}
          x={Math.max(0, Math.min(hoverX, scale.width))}
          padding={padding}
        />
      )}
    </div>
  );
}

function HoverCard({
  recording,
  scale,
  x,
  padding,
}: Pick<RecordingSliderProps, "recording" | "scale"> & { x: number; padding: number }) {
  const { t: text } = useI18n();
  const { t, gap } = xToTime(scale, x);
  const phrase = phraseAt(recording, t);
  const speakers = phrase ? [phrase.person] : speakersAt(recording, t);
  const names = speakers.map((person) => speakerName(recording.people[person])).join(", ");
  const left = Math.max(
    -HOVER_CARD_OVERHANG_PX,
    Math.min(
      x + padding - HOVER_CARD_WIDTH_PX / 2,
      scale.width + 2 * padding + HOVER_CARD_OVERHANG_PX - HOVER_CARD_WIDTH_PX,
    ),
  );
  return (
    <div
      aria-hidden
      className="pointer-events-none absolute bottom-full z-floating mb-2 rounded-lg border bg-popover px-3 py-2 text-popover-foreground text-xs shadow-popover"
      style={{ left, width: HOVER_CARD_WIDTH_PX }}
    >
      {gap ? (
        text("не записано · {{span}}", { span: formatSpanTime(gap.t1 - gap.t0) })
      ) : (
        <>
          <span className="flex gap-2">
            <span className="text-muted-foreground tabular-nums">{formatDurationClock(t)}</span>
            <bdi className="truncate font-semibold">{names}</bdi>
          </span>
          {phrase && <span className="mt-0.5 line-clamp-3">{phrase.text}</span>}
        </>
      )}
    </div>
  );
}
