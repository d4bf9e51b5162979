import { type ComponentProps, memo } from "react";
import { HiddenHistoryNote } from "./DayRows";
import { TimelineItemView } from "./TimelineItemView";
import { timelineItemGap } from "./timelineItems";

interface TimelineRowProps extends ComponentProps<typeof TimelineItemView> {
  /** The row is the first one that the viewer may see. */
  hasHistoryNote: boolean;
}

/** The browser then paints only the rows in view. Buttons and focus rings may reach a little out of their row. */
const ROW_CLASS = "[contain:layout_paint] [overflow-clip-margin:24px]";

/** A row with its place in the list. */
export const TimelineRow = memo(function TimelineRow({ hasHistoryNote, ...view }: TimelineRowProps) {
  return (
    <div className={ROW_CLASS} style={{ paddingTop: timelineItemGap(view.item) }}>
      {hasHistoryNote && <HiddenHistoryNote />}
      <TimelineItemView {...view} />
    </div>
  );
});
