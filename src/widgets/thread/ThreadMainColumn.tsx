import { type ReactNode, useState } from "react";
import { useThreadData, useThreadPermissions } from "@/features/conversation/threadData";
import { AfterStart, lazyAfterStart } from "@/shared/lib/react/afterStart";
import { readLocal } from "@/shared/lib/storage/localStore";
import { FileDropZone } from "@/shared/ui/FileDropZone";
import { useComposer, useComposerState } from "@/widgets/composer/useComposer";

const ThreadChatBackground = lazyAfterStart(() => import("@/features/chat-background/ThreadChatBackground"));

/** Whoever has chosen backgrounds shall not see the chat without. All others needn't load any with the first page. */
const HAS_BACKGROUNDS = readLocal("qlo.chat-backgrounds.v1") !== null;

/** The messages with everything above and below them; files dropped anywhere here are attached. */
export function ThreadMainColumn({ children }: { children: ReactNode }) {
  const { canSendMessages } = useThreadPermissions();
  const { handleFilesDropped } = useComposer().actions;
  // A message that is corrected keeps the files that it has.
  const isCorrecting = useComposerState(({ edited }) => edited !== null);
  const threadId = useThreadData(({ about }) => about.id);
  const [hasBackground, setBackground] = useState(false);
  return (
    <FileDropZone
      isActive={canSendMessages && !isCorrecting}
      onFiles={handleFilesDropped}
      hasChatBackground={hasBackground}
      className="isolate flex min-h-0 min-w-0 flex-1 flex-col max-md:home-bar-room [--under:var(--background)] data-chat-background:[&>header]:bg-chat-chip"
    >
      <AfterStart isNeeded={HAS_BACKGROUNDS}>
        <ThreadChatBackground threadId={threadId} onChange={setBackground} />
      </AfterStart>
      {children}
    </FileDropZone>
  );
}
