import { memo, type ReactNode } from "react";
import { TypingIndicator } from "@/entities/threads/TypingIndicator";
import { MessageRow } from "@/widgets/message/MessageRow";
import { ModeratedMessageRow } from "@/widgets/message/ModeratedMessageRow";
import { SystemMessageRow } from "@/widgets/message/SystemMessageRow";
import { SystemNotice } from "@/widgets/message/SystemNotice";
import { DayHeaderRow, UnreadSeparatorRow } from "./DayRows";
import { documentOwnerThreadId } from "./documentOwners";
import { messageOriginLabels, systemOriginLabel } from "./originLabels";
import type { MessageRendererProps } from "./rendererProps";
import {
  isMessageLikeItem,
  looksSame,
  type MessageItem,
  type SystemItem,
  type TimelineItem,
} from "./timelineItems";

interface TimelineItemViewProps {
  item: TimelineItem;
  /** A jump has led here. */
  isHighlighted: boolean;
  onJumpToMessage?: (messageId: string) => void;
  /** What all rows of the conversation share. */
  shared: MessageRendererProps;
}

/** One row of the timeline. It is drawn anew only when something that it shows has changed. */
export const TimelineItemView = memo(function TimelineItemView(props: TimelineItemViewProps): ReactNode {
  const { item } = props;
  switch (item.type) {
    case "date":
      return <DayHeaderRow timestamp={item.timestamp} />;
    case "unread":
      return <UnreadSeparatorRow />;
    case "typing":
      return <TypingIndicator users={item.users} showNames={item.showNames} />;
    default: {
      const row =
        item.type === "system" ? <SystemRow {...props} item={item} /> : <UserRow {...props} item={item} />;
      if (item.dayHeaderTs === undefined) return row;
      return (
        <div className="flex flex-col">
          <DayHeaderRow timestamp={item.dayHeaderTs} />
          {row}
        </div>
      );
    }
  }
}, timelineItemPropsEqual);

export function timelineItemPropsEqual(a: TimelineItemViewProps, b: TimelineItemViewProps): boolean {
  return (
    a.item.key === b.item.key &&
    looksSame(a.item, b.item) &&
    a.isHighlighted === b.isHighlighted &&
    a.onJumpToMessage === b.onJumpToMessage &&
    sharesSame(a.shared, b.shared, b.item)
  );
}

/** The map of all messages changes with each of them, but a row reads only the one that it answers. */
function sharesSame(a: MessageRendererProps, b: MessageRendererProps, item: TimelineItem): boolean {
  if (a === b) return true;
  const { messageById: before, ...restA } = a;
  const { messageById: now, ...restB } = b;
  const keys = Object.keys(restB) as (keyof typeof restB)[];
  const replyToId = isMessageLikeItem(item) ? item.message.replyToId : null;
  return (
    keys.every((key) => restA[key] === restB[key]) &&
    (!replyToId || before.get(replyToId) === now.get(replyToId))
  );
}

function SystemRow({ item: { message }, shared }: TimelineItemViewProps & { item: SystemItem }) {
  const { systemNotification, text, createdAt } = message;
  return systemNotification ? (
    <SystemNotice notification={systemNotification} text={text} createdAt={createdAt} />
  ) : (
    <SystemMessageRow
      message={message}
      thread={shared.threadRef}
      originLabel={systemOriginLabel(message, shared)}
    />
  );
}

function UserRow({
  item: { message, isFirstInGroup, isLastInGroup },
  shared,
  isHighlighted,
  onJumpToMessage,
}: TimelineItemViewProps & { item: MessageItem }) {
  const {
    threadId,
    threadRef,
    messageById,
    documentNameMapsByOwner,
    relations: _relations,
    channelMap: _channelMap,
    hidesBlockedAuthors,
    ...rowProps
  } = shared;
  const { id, author, replyToId } = message;
  return (
    <ModeratedMessageRow
      messageId={id}
      authorUserId={author.digitalUserId ? null : author.id}
      hidesBlockedAuthors={hidesBlockedAuthors}
    >
      <MessageRow
        {...rowProps}
        {...messageOriginLabels(message, shared)}
        message={message}
        thread={threadRef}
        replyToMessage={replyToId ? messageById.get(replyToId) : undefined}
        documentNameById={documentNameMapsByOwner.get(documentOwnerThreadId(message, threadId))}
        isHighlighted={isHighlighted}
        isFirstInGroup={isFirstInGroup}
        isLastInGroup={isLastInGroup}
        onJumpToMessage={onJumpToMessage}
      />
    </ModeratedMessageRow>
  );
}
