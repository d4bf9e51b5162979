import {
  Copy,
  Flag,
  Forward,
  Globe,
  History,
  Link,
  type LucideIcon,
  Megaphone,
  MessageCircle,
  Pencil,
  Pin,
  PinOff,
  Reply,
  SquareCheck,
  TextSelect,
  Trash2,
} from "lucide-react";
import type { MentionNameResolver } from "@/entities/messages/plainText";
import type { PublishForEveryone } from "@/features/message-actions/publishForEveryone";
import { useMessageSelectionStore } from "@/features/message-selection/store";
import { copyWithToast } from "@/shared/lib/copyWithToast";
import type { translate } from "@/shared/lib/i18n/translate";
import { removalLabel } from "@/widgets/attachments/removalLabel";
import { findCopyableLinks, shortLinkLabel } from "./copyableLinks";
import type { MessageFlags } from "./messageFlags";
import type { MessageRowProps } from "./messageRowProps";
import { canBeForwarded, canDelete, canSelect, reading, readText, takeSnapshot } from "./messageSnapshot";

export interface MessageAction {
  id: string;
  label: string;
  Icon: LucideIcon;
  onClick: () => void;
  isDestructive?: true;
}

/** What the viewer is asked about before it happens. */
export type MessageQuestion = "delete" | "cancel-send" | "complaint" | { attachmentId: string };

interface ActionInputs {
  row: MessageRowProps;
  flags: MessageFlags;
  selectedText?: string;
  /** The one that a finger holds; a mouse finds its button beside it. */
  attachmentId?: string;
  publishForEveryone: PublishForEveryone | null;
  ask: (question: MessageQuestion) => void;
  /** Phones do it one by one. */
  canSelectSeveral: boolean;
  t: typeof translate;
}

export const canReplyTo = ({ message, onReply }: MessageRowProps, { isConfirmed }: MessageFlags) =>
  Boolean(onReply) && isConfirmed && !message.isSystem;

/** Not to one that the service doesn't have yet: it would refuse. */
export const canReactTo = ({ message, onAddReaction }: MessageRowProps) =>
  Boolean(onAddReaction) && !message.isSystem && message.status !== "pending" && message.status !== "failed";

async function copyMessage(text: string, resolveName: MentionNameResolver | undefined): Promise<void> {
  await reading.load().catch(() => {});
  await copyWithToast(readText(text, resolveName));
}

const { enterSelection, toggleMessage, openDialog } = useMessageSelectionStore.getState();

/** Everything that can be done with a message now, in the order of its menus. */
export function listMessageActions({
  row,
  flags,
  selectedText,
  attachmentId,
  publishForEveryone,
  ask,
  canSelectSeveral,
  t,
}: ActionInputs): MessageAction[] {
  const { message, thread, canForward } = row;
  const { id, text, author, status, pinned, scopeStreamId, sticker } = message;
  const { isOwn, isConfirmed, isEdited, isAppCard } = flags;
  const actions: MessageAction[] = [];
  const add = (action: string, label: string, Icon: LucideIcon, onClick: () => void, isDestructive?: true) =>
    actions.push({ id: action, label, Icon, onClick, isDestructive });
  const {
    onReply,
    onReplyPrivately,
    onEditMessage,
    onPinMessage,
    onShowMessageHistory,
    onPublish,
    onForward,
    onComplaintMessage,
    onCancelSend,
  } = row;
  if (message.isSystem) return actions;

  if (onReply && isConfirmed) add("reply", t("Ответить"), Reply, () => onReply(id));
  const isPlainMember =
    !author.channelId && !author.contactId && !author.digitalUserId && !author.isBridgeUser;
  if (onReplyPrivately && isConfirmed && !isOwn && isPlainMember) {
    add("reply-privately", t("Ответить лично"), MessageCircle, () => onReplyPrivately(id));
  }
  // What is still on its way names only what it forwards.
  const canEdit =
    isOwn && !isAppCard && !sticker && !message.outside?.html && (isConfirmed || !message.forwardedMessageId);
  if (onEditMessage && canEdit) {
    add("edit", t("Изменить", { context: "message" }), Pencil, () => onEditMessage(id));
  }
  if (onPinMessage && isConfirmed) {
    const [action, label, Icon] = pinned
      ? (["unpin", t("Открепить"), PinOff] as const)
      : (["pin", t("Закрепить"), Pin] as const);
    add(action, label, Icon, () => void onPinMessage(id, !pinned)?.catch(() => {}));
  }
  if (onShowMessageHistory && isEdited) {
    add("history", t("История изменений"), History, () => onShowMessageHistory(id));
  }

  if (!isAppCard) {
    if (selectedText) {
      add("copy-selection", t("Копировать выделенное"), TextSelect, () => void copyWithToast(selectedText));
    }
    if (text) {
      add("copy", t("Копировать текст"), Copy, () => void copyMessage(text, row.mentionLookup));
    }
    const links = findCopyableLinks(text);
    for (const link of links) {
      const label =
        links.length === 1 ? t("Копировать ссылку") : t("Копировать {{url}}", { url: shortLinkLabel(link) });
      add(`copy-link-${link}`, label, Link, () => void copyWithToast(link, t("Ссылка скопирована")));
    }
  }

  if (scopeStreamId && isConfirmed && publishForEveryone?.canShare(scopeStreamId, isOwn)) {
    add("share-all", t("Опубликовать для всех"), Globe, () => publishForEveryone.request(id));
  }
  if (onPublish && status === "sent" && !isAppCard && !sticker) {
    add("publish", t("Опубликовать"), Megaphone, () => onPublish(id));
  }
  if ((onForward || canForward) && canBeForwarded(row, flags) && !isAppCard) {
    const forward = onForward ?? (() => openDialog([takeSnapshot(row, flags)]));
    add("forward", t("Переслать"), Forward, () => forward(id));
  }
  if (onComplaintMessage && isConfirmed && !isOwn && thread.resource !== "bridge_dialog") {
    add("complaint", t("Пожаловаться"), Flag, () => ask("complaint"));
  }
  const attachment = message.attachments.find(({ id }) => id === attachmentId);
  if (attachment && row.onDeleteAttachment && isOwn && isConfirmed) {
    const label = removalLabel(t, attachment.name);
    add("delete-attachment", label, Trash2, () => ask({ attachmentId: attachment.id }), true);
  }
  if (canDelete(row, flags)) {
    add("delete", t("Удалить"), Trash2, () => ask("delete"), true);
  }
  if (onCancelSend && status === "failed") {
    add("cancel-send", t("Удалить"), Trash2, () => ask("cancel-send"), true);
  }
  if (canForward && !onForward && canSelectSeveral && canSelect(row, flags)) {
    add("select", t("Выделить"), SquareCheck, () => {
      const snapshot = takeSnapshot(row, flags);
      enterSelection(snapshot.scope);
      toggleMessage(snapshot);
    });
  }
  return actions;
}
