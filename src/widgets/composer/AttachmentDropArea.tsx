import { type ReactNode, type RefObject, useState } from "react";
import {
  carriesAttachedFile,
  hasAttachmentDragData,
  readAttachmentDragData,
} from "@/entities/attachments/dragData";
import { useAttachmentSourceOverride } from "@/entities/attachments/sourceOverride";
import { useThreadData } from "@/features/conversation/threadData";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { loadAfterStart } from "@/shared/lib/react/afterStart";
import { appToast } from "@/shared/lib/toast";
import type { ComposerController } from "./useComposerController";

const dropping = loadAfterStart(() => import("./attachDropped"));

interface AttachmentDropAreaProps {
  composer: ComposerController;
  field: RefObject<HTMLTextAreaElement | null>;
  children: ReactNode;
}

/** Takes what is dragged from the conversation's own lists. Files from outside go to the zone around it. */
export function AttachmentDropArea({ composer, field, children }: AttachmentDropAreaProps) {
  const { t } = useI18n();
  const thread = useThreadData(({ about }) => about);
  const source = useAttachmentSourceOverride();
  const [isOver, setIsOver] = useState(false);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: dropping is a second way to attach
    <div
      className="relative"
      onDragOver={(event) => {
        if (!hasAttachmentDragData(event)) return;
        event.preventDefault();
        // A message that is corrected keeps the files that it has.
        const isTaken = composer.editingMessageId === null || !carriesAttachedFile(event);
        event.dataTransfer.dropEffect = isTaken ? "copy" : "none";
        setIsOver(isTaken);
      }}
      onDragLeave={({ currentTarget, relatedTarget }) => {
        if (!(relatedTarget instanceof Node && currentTarget.contains(relatedTarget))) setIsOver(false);
      }}
      onDrop={(event) => {
        setIsOver(false);
        const payload = readAttachmentDragData(event);
        if (!payload) return;
        event.preventDefault();
        void dropping.load().then(
          ({ attachDropped }) => attachDropped(payload, composer, thread, field.current, source),
          () => appToast.error(t("Не удалось прикрепить вложение")),
        );
      }}
    >
      {children}
      {isOver && (
        <div
          aria-hidden
          className="pointer-events-none absolute inset-1 z-floating flex items-center justify-center rounded-xl border-2 border-primary/50 border-dashed bg-primary-soft/90 font-semibold text-sm"
        >
          {t("Перетащите, чтобы прикрепить")}
        </div>
      )}
    </div>
  );
}
