import { useEffect, useEffectEvent, useMemo, useRef, useState } from "react";
import type { ThreadCallbacks } from "@/features/conversation/threadCallbacks";
import { isAbortError } from "@/shared/lib/async/abort";
import { debounceWithCancel } from "@/shared/lib/async/debounce";
import { translate } from "@/shared/lib/i18n/translate";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { appToast } from "@/shared/lib/toast";

const SAVE_DELAY_MS = 800;

/** The title of the conversation while it is being changed in its header. */
export function useEditableTitle(
  conversation: string,
  threadName: string,
  onChangeTitle: ThreadCallbacks["onChangeTitle"],
) {
  const [editableTitle, setEditableTitle] = useState(threadName);
  const isSaving = useRef(false);
  const showName = useEffectEvent(() => setEditableTitle(threadName));
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new name is the reason to show it.
  useEffect(() => {
    if (!isSaving.current) showName();
  }, [threadName]);

  const save = useStableCallback(async (title: string) => {
    const text = title.trim();
    try {
      if (text) await onChangeTitle?.(text);
    } catch (error) {
      if (isAbortError(error)) return;
      const message = translate("Не удалось обновить название чата");
      console.error(message, error);
      appToast.error(message);
    } finally {
      isSaving.current = false;
    }
  });
  const saveSoon = useMemo(() => debounceWithCancel(save, SAVE_DELAY_MS), [save]);

  // A title must not reach the next conversation.
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is the change that counts.
  useEffect(() => {
    showName();
    return () => {
      saveSoon.cancel();
      isSaving.current = false;
    };
  }, [conversation, saveSoon]);

  const scheduleTitleUpdate = useStableCallback((title: string) => {
    isSaving.current = true;
    saveSoon(title);
  });
  return { editableTitle, setEditableTitle, scheduleTitleUpdate };
}
