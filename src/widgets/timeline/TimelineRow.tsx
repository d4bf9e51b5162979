import { type ComponentProps, memo, useState } from "react";
import { HiddenHistoryNote } from "./DayRows";
import { TimelineItemView } from "./TimelineItemView";
import { timelineItemGap } from "./timelineItems";

interface TimelineRowProps extends ComponentProps<typeof TimelineItemView> {
  /** It is the first one that the viewer may see. */
  hasHistoryNote: boolean;
  /** The keys of messages that have just come in. */
  arrived: { readonly current: ReadonlySet<string> };
}

/** The browser then paints only the rows in view. Buttons and focus rings may reach a little out of their row. */
const ROW_CLASS = "[contain:layout_paint] [overflow-clip-margin:24px]";
const ENTRANCE_CLASS =
  "transition duration-hover ease-out motion-reduce:transition-none starting:translate-y-2 starting:opacity-0";

/** A row with its place in the list. Only a message that has just come in moves into it. */
export const TimelineRow = memo(function TimelineRow({ hasHistoryNote, arrived, ...view }: TimelineRowProps) {
  const [isNew] = useState(() => arrived.current.has(view.item.key));
  return (
    <div
      className={isNew ? `${ROW_CLASS} ${ENTRANCE_CLASS}` : ROW_CLASS}
      style={{ paddingTop: timelineItemGap(view.item) }}
    >
      {hasHistoryNote && <HiddenHistoryNote />}
      <TimelineItemView {...view} />
    </div>
  );
});
