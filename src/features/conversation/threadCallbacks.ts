import type { ThreadTyping } from "@/entities/threads/useThreadTyping";
import type { ThreadRelationsData } from "@/features/relations/relationEntry";
import type { OfferUndo } from "@/shared/lib/offerUndo";
import type { ThreadParticipantsData } from "./threadData";

type Id = string;

interface DocumentCitationTarget {
  docId: Id;
  blockId: string | null;
  fingerprint?: string | null;
  searchText?: string | null;
}

/** `app-missing`: the app behind the card has left the chat. */
type CardActionResult = "accepted" | "failed" | "app-missing";

/** What a conversation's screen can do. Whatever is missing isn't offered. */
export interface ThreadCallbacks
  extends Partial<
    Pick<
      ThreadParticipantsData,
      | "onChangeParticipants"
      | "onRemoveParticipant"
      | "onChangeAgents"
      | "onRemoveAgent"
      | "onChangeApps"
      | "onRemoveApp"
      | "onChangeResponsible"
    > &
      Pick<
        ThreadRelationsData,
        | "onAddRelation"
        | "onAddChannelRelation"
        | "onAddBridgeRelation"
        | "onCreateAndAddRelation"
        | "onRemoveRelation"
        | "onRemoveChannelRelation"
      >
  > {
  onSendCardAction?: (text: string, replyToId: string, clientId: string) => Promise<CardActionResult>;
  /** Rejects when the message keeps its old text; the user was told already. */
  onEditMessage?: (messageId: string, text: string) => Promise<void>;
  onDeleteMessage?: (messageId: string, offerUndo?: OfferUndo) => Promise<void>;
  onPinMessage?: (messageId: string, pinned: boolean) => Promise<void>;
  onDeleteAttachment?: (messageId: string, attachmentId: string) => Promise<void>;
  /** A failure keeps the form open. */
  onComplaintMessage?: (messageId: string, reason: string) => Promise<unknown>;
  onRetrySend?: (clientId: string) => Promise<void>;
  onCancelSend?: (clientId: string) => void;
  onForward?: (messageId: string) => void;
  onShowMessageHistory?: (messageId: string) => void;

  onToggleReaction?: (messageId: string, emoji: string) => void;
  onAddReaction?: (messageId: string, emoji: string) => void;
  onRemoveReaction?: (messageId: string, emoji: string) => void;
  /** Of screens that hear by their own means who types. */
  typing?: ThreadTyping;

  onChangeStatus?: (statusId: Id | null, statusName?: string) => Promise<void> | void;
  onChangeDeadline?: (deadline: number | null) => Promise<void> | void;
  onChangeCustomFields?: (fields: { field_id: Id; value: unknown }[]) => Promise<void> | void;
  onChangeTitle?: (title: string) => Promise<void> | void;

  onRetryContacts?: () => void;
  onOpenRelationThread?: (threadId: Id, streamId?: Id | null) => void;
  onOpenChannelRelationThread?: (channelId: Id, threadId: string) => void;

  onCreateDocument?: () => void;
  onOpenDocument?: (documentId: Id) => void;
  onOpenDocumentCitation?: (target: DocumentCitationTarget) => void;

  onClose?: () => void;
  onToggleMaximize?: () => void;
  isMaximized?: boolean;
  onToggleWidget?: () => void;
  isWidget?: boolean;
  onToggleSidebar?: () => void;
  onPopIn?: () => void;
  onCompact?: () => void;
  canReplyMessages?: boolean;

  onDeleteThread?: () => void;
  onMoveThread?: (streamId: Id, statusId: Id | null) => Promise<void> | void;
  onCopyLink?: () => void;
  onRenameThread?: () => void;
  canManageThread?: boolean;
  canDeleteThread?: boolean;
  onLeaveChat?: () => void;
  onConvertChat?: () => void;
}
