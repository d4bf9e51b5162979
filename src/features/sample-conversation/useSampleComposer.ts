import { useMemo, useRef, useState } from "react";
import type { ComposerAttachment } from "@/entities/drafts/records";
import type { StickerRecord } from "@/entities/messages/sticker";
import type { ComposerValue } from "@/features/conversation/composerValue";
import type { ThreadMessageView } from "@/features/conversation/messageView";
import type { ThreadCallbacks } from "@/features/conversation/threadCallbacks";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";

const doNothing = () => {};
const EMPTY = {
  composerText: "",
  replyToId: null as string | null,
  attached: [] as ComposerAttachment[],
  editingMessageId: null as string | null,
  editableTitle: "",
  shouldScrollToBottom: false,
  pinnedPanelOpen: false,
  isAttachMenuOpen: false,
  attachType: null as ComposerAttachment["type"] | null,
  isBroadcastPickerOpen: false,
  publishingMessageId: null as string | null,
};

/** A composer that writes, answers, edits and sends, without suggestions, drafts or formatting. */
export function useSampleComposer(
  messages: readonly ThreadMessageView[],
  { onSend, onSendSticker, onEditMessage }: ThreadCallbacks,
): ComposerValue {
  const [state, setState] = useState(EMPTY);
  const fileInputRef = useRef<HTMLInputElement>(null);
  const { composerText, replyToId, attached, editingMessageId } = state;

  const setters = useMemo(() => {
    const setter =
      <Key extends keyof typeof EMPTY>(key: Key) =>
      (value: (typeof EMPTY)[Key]) =>
        setState((now) => ({ ...now, [key]: value }));
    const attach = (files: Iterable<File>) => {
      const added = Array.from(files, (file) => ({
        id: crypto.randomUUID(),
        type: /^(image|video)\//.test(file.type) ? ("media" as const) : ("file" as const),
        name: file.name,
        file,
      }));
      setState((now) => ({ ...now, attached: [...now.attached, ...added] }));
    };
    const insertText = (text: string) =>
      setState((now) => ({ ...now, composerText: now.composerText + text }));
    return {
      setComposerText: setter("composerText"),
      setReplyToId: setter("replyToId"),
      setEditableTitle: setter("editableTitle"),
      setShouldScrollToBottom: setter("shouldScrollToBottom"),
      setPinnedPanelOpen: setter("pinnedPanelOpen"),
      setIsAttachMenuOpen: setter("isAttachMenuOpen"),
      setAttachType: setter("attachType"),
      setIsBroadcastPickerOpen: setter("isBroadcastPickerOpen"),
      setPublishingMessageId: setter("publishingMessageId"),
      cancelEditMessage: () => setState((now) => ({ ...now, editingMessageId: null, composerText: "" })),
      setAttached: (next) =>
        setState((now) => ({ ...now, attached: typeof next === "function" ? next(now.attached) : next })),
      handleOpenFilePicker: () => fileInputRef.current?.click(),
      handleFilesDropped: attach,
      handleFilesSelected: ({ target }) => attach(target.files ?? []),
      handlePaste: ({ clipboardData }) => attach(clipboardData.files),
      handleComposerChange: ({ target }) => setState((now) => ({ ...now, composerText: target.value })),
      insertTextAtCursor: insertText,
      insertEmojiAtCursor: insertText,
      replaceComposerRange: (start, end, text) =>
        setState(({ composerText, ...now }) => ({
          ...now,
          composerText: composerText.slice(0, start) + text + composerText.slice(end),
        })),
    } satisfies Partial<ComposerValue>;
  }, []);

  const startEditMessage = useStableCallback((messageId: string) => {
    const message = messages.find(({ id }) => id === messageId);
    if (message) {
      setState((now) => ({
        ...now,
        editingMessageId: messageId,
        composerText: message.text,
        replyToId: null,
      }));
    }
  });
  const handleSend = useStableCallback(() => {
    if (!composerText.trim() && attached.length === 0) return;
    if (editingMessageId) void onEditMessage?.(editingMessageId, composerText);
    else void onSend?.(composerText, attached, replyToId);
    setState((now) => ({ ...EMPTY, shouldScrollToBottom: !now.editingMessageId }));
  });
  const sendSticker = useStableCallback(
    onSendSticker && ((sticker: StickerRecord) => void onSendSticker(sticker, replyToId)),
  );

  return { ...QUIET, ...state, ...setters, fileInputRef, startEditMessage, handleSend, sendSticker };
}

const QUIET = {
  mentionEntities: [],
  mentionSelection: { start: 0, end: 0 },
  mentionCandidates: [],
  mentionCandidatesState: "empty",
  mentionListId: "thread-composer-mentions",
  mentionQuery: "",
  activeMentionIndex: 0,
  isMentionOpen: false,
  slashItems: [],
  slashListId: "thread-composer-slash",
  slashLevel: 1,
  slashItemsState: "ready",
  activeSlashIndex: 0,
  isSlashOpen: false,
  setActiveMentionIndex: doNothing,
  setActiveSlashIndex: doNothing,
  closeMentionSuggestions: doNothing,
  selectMentionCandidate: doNothing,
  selectSlashItem: doNothing,
  handleComposerSelectionChange: doNothing,
  handleComposerKeyDown: () => false,
  handleComposerCompositionStart: doNothing,
  handleComposerCompositionEnd: doNothing,
  handleComposerPaste: () => false,
  applyComposerFormatting: doNothing,
  insertDocumentReference: doNothing,
  scheduleTitleUpdate: doNothing,
  isBroadcastEnabled: false,
  broadcastRecipients: [],
  toggleBroadcast: doNothing,
  addBroadcastRecipient: doNothing,
  removeBroadcastRecipient: doNothing,
} satisfies Partial<ComposerValue>;
