import type { ReactNode } from "react";
import { useThreadPermissions } from "@/features/conversation/threadData";
import { FileDropZone } from "@/shared/ui/FileDropZone";
import { useComposer } from "@/widgets/composer/useComposer";

/** The messages with everything above and below them; files dropped anywhere here are attached. */
export function ThreadMainColumn({ children }: { children: ReactNode }) {
  const { canSendMessages } = useThreadPermissions();
  const { handleFilesDropped } = useComposer().actions;
  return (
    <FileDropZone
      isActive={canSendMessages}
      onFiles={handleFilesDropped}
      className="flex min-h-0 min-w-0 flex-1 flex-col [--under:var(--background)]"
    >
      {children}
    </FileDropZone>
  );
}
