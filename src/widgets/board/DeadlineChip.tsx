import { Calendar, CalendarClock } from "lucide-react";
import { deadlineLabel } from "@/entities/streams/deadlines";
import { useNowMs } from "@/shared/lib/react/useNowMs";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";

const TONES = {
  overdue: "font-medium text-destructive",
  today: "font-medium text-warning",
  soon: "font-medium text-foreground",
  default: "text-muted-foreground",
};

interface DeadlineChipProps {
  deadline: number;
  /** A chat that is done misses nothing. */
  isDone?: boolean;
  className?: string;
}

export function DeadlineChip({ deadline, isDone, className }: DeadlineChipProps) {
  const { label, tone, title } = deadlineLabel(deadline, useNowMs(), { isDone });
  const Icon = tone === "overdue" ? CalendarClock : Calendar;
  return (
    <span
      data-tone={tone}
      title={title}
      className={mergeClassNames("flex items-center gap-1 whitespace-nowrap text-xs", TONES[tone], className)}
    >
      <Icon aria-hidden className="size-3.5" />
      {label}
    </span>
  );
}
