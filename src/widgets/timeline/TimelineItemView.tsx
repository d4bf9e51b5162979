import { memo, type ReactNode } from "react";
import type { ThreadMessage } from "@/entities/messages/records";
import { TypingIndicator } from "@/entities/threads/TypingIndicator";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { SystemNotice } from "@/widgets/message/laterParts";
import { MessageRow } from "@/widgets/message/MessageRow";
import { ModeratedMessageRow } from "@/widgets/message/ModeratedMessageRow";
import { SystemMessageRow } from "@/widgets/message/SystemMessageRow";
import { DayHeaderRow, UnreadSeparatorRow, withDayHeader } from "./DayRows";
import { documentOwnerThreadId } from "./documentOwners";
import { messageOriginLabels, systemOriginLabel } from "./originLabels";
import type { MessageRendererProps } from "./rendererProps";
import type { MessageItem, SystemItem, TimelineItem } from "./timelineItems";
import { useRepliedMessage } from "./useRepliedMessage";

const CallCard = lazyAfterStart(
  () => import("@/widgets/playback/CallCard"),
  ({ message, threadRef }) => <SystemMessageRow message={message} thread={threadRef} />,
);

const WorkRow = lazyAfterStart(() => import("./WorkRow"));

interface TimelineItemViewProps {
  item: TimelineItem;
  /** The message that this one answers, when it is loaded. */
  replyToMessage?: ThreadMessage;
  /** A jump has led here. */
  isHighlighted: boolean;
  onJumpToMessage?: (messageId: string) => void;
  /** What all rows of the conversation share. */
  shared: MessageRendererProps;
}

/** One row of the timeline. Each property stays the same object while nothing that the row shows has changed. */
export const TimelineItemView = memo(function TimelineItemView(props: TimelineItemViewProps): ReactNode {
  const { item } = props;
  switch (item.type) {
    case "date":
      return <DayHeaderRow timestamp={item.timestamp} />;
    case "unread":
      return <UnreadSeparatorRow />;
    case "typing":
      return <TypingIndicator users={item.users} showNames={item.showNames} />;
    case "work":
      return <WorkRow work={item.work} />;
    case "system":
      return withDayHeader(item.dayHeaderTs, <SystemRow {...props} item={item} />);
    default: {
      const Row = item.message.replyToId ? AnswerRow : UserRow;
      return withDayHeader(item.dayHeaderTs, <Row {...props} item={item} />);
    }
  }
});

function SystemRow({ item: { message }, shared }: TimelineItemViewProps & { item: SystemItem }) {
  const { systemNotification, callCard, text, createdAt } = message;
  if (callCard) return <CallCard {...shared} message={message} card={callCard} />;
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

type UserRowProps = TimelineItemViewProps & { item: MessageItem };

function AnswerRow(props: UserRowProps) {
  return <UserRow {...props} replyToMessage={useRepliedMessage(props)} />;
}

function UserRow({
  item: { message, isFirstInGroup, isLastInGroup },
  replyToMessage,
  shared,
  isHighlighted,
  onJumpToMessage,
}: UserRowProps) {
  const {
    threadId,
    threadRef,
    documentNameMapsByOwner,
    relations: _relations,
    channelMap: _channelMap,
    findMessage: _findMessage,
    ...rowProps
  } = shared;
  const labels = messageOriginLabels(message, shared);
  const hasLabels = Object.values(labels).some(Boolean);
  return (
    <ModeratedMessageRow message={message} around={shared.around}>
      <MessageRow
        {...rowProps}
        {...labels}
        message={message}
        thread={threadRef}
        replyToMessage={replyToMessage}
        documentNameById={documentNameMapsByOwner.get(documentOwnerThreadId(message, threadId))}
        isHighlighted={isHighlighted}
        isFirstInGroup={isFirstInGroup}
        // Only labels depend on it, and most rows have none: they stay as they are when the next message joins them.
        isLastInGroup={isLastInGroup || !hasLabels}
        onJumpToMessage={onJumpToMessage}
      />
    </ModeratedMessageRow>
  );
}
