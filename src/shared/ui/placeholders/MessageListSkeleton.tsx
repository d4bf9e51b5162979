/*
 * Draws a conversation from a fixed table of message groups. The bubbles take their layout classes
 * from `chatStyles`, and only widths and media come from the table. A group may be preceded by a
 * day separator, and its first bubble alone has an avatar.
 */
import { useI18n } from "@/shared/lib/i18n/useI18n";
import {
  BUBBLE_BODY_CLASS,
  BUBBLE_COLUMN_CLASS,
  BUBBLE_ROW_CLASS,
  BUBBLE_SURFACE_CLASS,
  MESSAGE_LIST_PADDING_CLASS,
} from "../chatStyles";
import { mergeClassNames } from "../mergeClassNames";
import { Skeleton, SkeletonLine } from "../skeleton/Skeleton";
import { SkeletonRegion } from "../skeleton/SkeletonRegion";

/** Widths of the lines in a bubble. */
interface BubbleShape {
  /**
   * Width of the sender's name. It is also the bubble's key, with "next" for a bubble without one.
   */
  name?: string;
  /**
   * The widths are keys too, so none may repeat within one bubble.
   */
  lines?: string[];
  hasMedia?: boolean;
}

interface MessageSkeletonGroup {
  id: string;
  startsDay?: boolean;
  /**
   * At most one bubble of a group may go without a name, or two would share the key "next". The
   * group "first" has the keys "w-24" and "next".
   */
  bubbles: BubbleShape[];
}

const MESSAGE_SKELETON_GROUPS: MessageSkeletonGroup[] = [
  { id: "first", bubbles: [{ name: "w-24", lines: ["w-56", "w-40"] }, { lines: ["w-28"] }] },
  { id: "second", bubbles: [{ name: "w-20", lines: ["w-72"] }] },
  { id: "third", bubbles: [{ name: "w-28", lines: ["w-64", "w-72", "w-32"] }] },
  { id: "fourth", startsDay: true, bubbles: [{ name: "w-24", hasMedia: true }] },
  { id: "fifth", bubbles: [{ name: "w-20", lines: ["w-44"] }, { lines: ["w-60", "w-36"] }] },
  { id: "sixth", bubbles: [{ name: "w-28", lines: ["w-40"] }] },
];

interface MessageListSkeletonProps {
  className?: string;
  /** Without the padding of the list, where the place around it has that already. */
  bare?: boolean;
}

/**
 * The groups are pushed to the lower end, as in a chat opened at its latest message. In a low pane
 * it is therefore the upper groups that are cut off.
 */
export function MessageListSkeleton({ className, bare = false }: MessageListSkeletonProps) {
  const { t } = useI18n();
  return (
    <SkeletonRegion
      label={t("Загрузка сообщений")}
      className={mergeClassNames(
        "flex min-h-0 flex-1 flex-col justify-end gap-2 overflow-hidden",
        !bare && MESSAGE_LIST_PADDING_CLASS,
        className,
      )}
    >
      {MESSAGE_SKELETON_GROUPS.map(({ id, startsDay, bubbles }) => (
        <div key={id} className="flex flex-col gap-0.5">
          {startsDay && <DaySeparatorSkeleton />}
          {bubbles.map((shape, index) => (
            <MessageSkeletonBubble key={shape.name ?? "next"} shape={shape} withAvatar={index === 0} />
          ))}
        </div>
      ))}
    </SkeletonRegion>
  );
}

/**
 * Without an avatar an empty span of the same width, `w-8`, takes its place, so the following
 * bubbles line up with the first.
 */
function MessageSkeletonBubble({ shape, withAvatar }: { shape: BubbleShape; withAvatar: boolean }) {
  // A bubble with media alone has no `lines`; the empty default lets the mapping below render
  // nothing for it.
  const { name, lines = [], hasMedia } = shape;
  return (
    <div aria-hidden="true" className={BUBBLE_ROW_CLASS}>
      {withAvatar ? <Skeleton className="mt-0.5 size-8 rounded-full" /> : <span className="w-8 shrink-0" />}
      <div className={BUBBLE_COLUMN_CLASS}>
        <div className={mergeClassNames(BUBBLE_BODY_CLASS, BUBBLE_SURFACE_CLASS)}>
          {name && <SkeletonLine size="xs" lineClassName="mb-0.5" className={name} />}
          {hasMedia && <Skeleton className="my-1 h-40 w-60 max-w-full rounded-xl" />}
          {lines.map((width) => (
            <SkeletonLine key={width} size="base" className={width} />
          ))}
          <div className="mt-1 flex h-3.5 items-center justify-end">
            <Skeleton className="h-[7px] w-8 rounded-full" />
          </div>
        </div>
      </div>
    </div>
  );
}

function DaySeparatorSkeleton() {
  // The hairlines disappear inside an element with `data-chat-background`, and only the grey date
  // is left.
  const hairline = "h-px flex-1 bg-border/40 in-[[data-chat-background]]:hidden";
  return (
    <div aria-hidden="true" className="my-4 flex items-center justify-center gap-3">
      <span className={hairline} />
      <SkeletonLine size="xs" className="w-16" />
      <span className={hairline} />
    </div>
  );
}
