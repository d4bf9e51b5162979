import { createContext, type ReactNode, useContext } from "react";
import type { DocumentPlace } from "@/entities/documents/listApi";
import type { FieldChange } from "@/entities/streams/threadActions";
import type { ThreadTyping } from "@/entities/threads/useThreadTyping";
import { useSame } from "@/shared/lib/react/useSame";

type Id = string;

interface DocumentCitationTarget {
  docId: Id;
  blockId: string | null;
  fingerprint?: string | null;
  searchText?: string | null;
  /** Missing: the conversation itself. */
  home?: DocumentPlace;
}

/** What only the page around a conversation can do. Whatever is missing isn't offered. */
export interface ThreadCallbacks {
  onClose?: () => void;
  onToggleMaximize?: () => void;
  isMaximized?: boolean;
  onToggleSidebar?: () => void;
  onPopIn?: () => void;
  onCompact?: () => void;

  onChangeStatus?: (statusId: Id | null, statusName?: string) => Promise<void> | void;
  onChangeDeadline?: (deadline: number | null) => Promise<void> | void;
  onChangeCustomFields?: (fields: readonly FieldChange[]) => Promise<void> | void;
  onChangeTitle?: (title: string) => Promise<void> | void;

  onCreateDocument?: () => void;
  onOpenDocument?: (documentId: Id, home?: DocumentPlace) => void;
  onOpenDocumentCitation?: (target: DocumentCitationTarget) => void;

  onDeleteThread?: () => void;
  onMoveThread?: (streamId: Id, statusId: Id | null) => Promise<void> | void;
  onCopyLink?: () => void;
  canManageThread?: boolean;
  canDeleteThread?: boolean;
  onLeaveChat?: () => void;
  /** For one's own row among the members, where whoever goes can't come back by himself. */
  onRemoveSelf?: () => void;
  onConvertChat?: () => void;

  /** Missing: yes. */
  canReplyMessages?: boolean;
  onForward?: (messageId: string) => void;
  onShowMessageHistory?: (messageId: string) => void;
  /** Of screens that hear by their own means who types. */
  typing?: ThreadTyping;
}

const CallbacksContext = createContext<ThreadCallbacks>({});

export function ThreadCallbacksProvider({
  value,
  children,
}: {
  value: ThreadCallbacks;
  children: ReactNode;
}) {
  return <CallbacksContext value={useSame(value)}>{children}</CallbacksContext>;
}

export const useThreadCallbacks = () => useContext(CallbacksContext);
