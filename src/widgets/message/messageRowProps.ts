import type { MediaItem } from "@/entities/attachments/mediaItem";
import type { MentionNameResolver } from "@/entities/messages/plainText";
import type { MessageHandlers } from "@/features/conversation/messageHandlers";
import type { ThreadMessageView } from "@/features/conversation/messageView";
import type { ThreadCallbacks } from "@/features/conversation/threadCallbacks";
import type { MessageActs } from "@/features/conversation/threadData";
import type { ThreadSummary } from "@/features/conversation/threadSummary";
import type { MarkdownSurroundings } from "@/widgets/message-text/markdownContext";

type MessageAction = (messageId: string) => void;

/** Whatever isn't given isn't offered. Keep every function between renders, or all rows are drawn anew. */
export interface MessageRowProps
  extends Omit<MarkdownSurroundings, "onToggleTaskItem">,
    Pick<ThreadCallbacks, "onForward" | "onShowMessageHistory"> {
  message: ThreadMessageView;
  thread: Pick<ThreadSummary, "id" | "resource" | "teamId" | "streamId">;
  /** The message that this one answers, when it is loaded. */
  replyToMessage?: ThreadMessageView;
  /** Names for the one-line previews of quotes. */
  mentionLookup?: MentionNameResolver;
  onReply?: MessageAction;
  onRetrySend?: MessageActs["retrySend"];
  onCancelSend?: MessageActs["cancelSend"];
  onDeleteMessage?: MessageHandlers["onDeleteMessage"];
  onPinMessage?: MessageActs["pin"];
  onDeleteAttachment?: MessageActs["removeFile"];
  onComplaintMessage?: MessageActs["complain"];
  onToggleReaction?: MessageActs["react"];
  onAddReaction?: MessageActs["react"];
  onReplyPrivately?: MessageAction;
  /** Begins to edit. */
  onEditMessage?: MessageAction;
  /** Ends when the text is saved or refused. */
  onToggleTaskItem?: (messageId: string, text: string) => Promise<void>;
  canDeleteOthers?: boolean;
  onPublish?: MessageAction;
  /** Also several together. `onForward` does it in another way, and then only one by one. */
  canForward?: boolean;
  onJumpToMessage?: MessageAction;
  onOpenPreview?: (media: MediaItem[], index: number) => void;
  /** The viewer, as the authors of this conversation are named. */
  currentUserId: string | null;
  /** The viewer's other id, which mentions may use. */
  viewerNumericId?: string | null;
  /** A jump has led here. */
  isHighlighted?: boolean;
  isFirstInGroup?: boolean;
  isLastInGroup?: boolean;
  /** Where the message was written, when it came from a related place. */
  relationChannelName?: string;
  relationStreamTitle?: string;
  relationThreadTitle?: string;
  /** The outside channels that it was published to. */
  publishedViaChannelName?: string;
}
