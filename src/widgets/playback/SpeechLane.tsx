import { useCallRecordingPlayerStore } from "@/features/playback/callRecordingPlayerStore";
import type { Interval } from "@/features/playback/intervals";
import { type TimelineScale, timeRangeToPixelSpans, timeToX } from "@/features/playback/timelineScale";
import { nameColor } from "@/shared/ui/avatar/identityLook";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

interface SpeechLaneProps {
  name: string;
  speech: readonly Interval[];
  scale: TimelineScale;
  className?: string;
}

/** When one person spoke, in his colour. */
export function SpeechLane({ name, speech, scale, className }: SpeechLaneProps) {
  // Not measured yet, all would stand in one place.
  const spans =
    scale.width === 0 ? [] : speech.flatMap(([start, end]) => timeRangeToPixelSpans(scale, start, end));
  return (
    <span aria-hidden className={mergeClassNames("relative block", className)}>
      {spans.map(([from, to]) => (
        <span
          key={from}
          className="absolute inset-y-0 rounded-full"
          style={{ left: from, width: Math.max(2, to - from), backgroundColor: nameColor(name) }}
        />
      ))}
    </span>
  );
}

/** Where the recording with this key plays; nothing while another one is open. */
export function RecordingPlayhead({ sessionKey, scale }: { sessionKey: string; scale: TimelineScale }) {
  const t = useCallRecordingPlayerStore(({ session, t }) => (session?.key === sessionKey ? t : -1));
  if (t < 0) return null;
  return (
    <span
      aria-hidden
      className="pointer-events-none absolute -inset-y-1 left-0 -ml-px w-0.5 rounded-full bg-foreground transition-transform duration-200 ease-linear motion-reduce:transition-none"
      style={{ transform: `translateX(${timeToX(scale, t)}px)` }}
    />
  );
}
