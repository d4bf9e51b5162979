import { useFoldersAvailable } from "@/entities/folders/queries";
import { isChatThread, isGroupChat, isSystemChat } from "@/entities/threads/kinds";
import { useThreadData } from "@/features/conversation/threadData";
import { useThreadPin } from "@/features/conversation/useThreadPin";
import { useItemPin } from "@/features/folders/useItemPin";

/** A chat of a stream is pinned at the top of that, any other in the sidebar. Null where the open one can't be. */
export function useChatPin() {
  const thread = useThreadData(({ about }) => about);
  const { id, teamId, name, isGuest } = thread;
  // The service refuses a guest the stream's pinned chats.
  const streamId = isGuest || thread.streamId === "0" ? null : thread.streamId;
  const inStream = useThreadPin({ teamId, threadId: id, streamId, threadTitle: name });

  const ownType = isSystemChat(thread) ? "SYSTEM_CHAT" : "PERSONAL_CHAT";
  const itemType = isGroupChat(thread) ? "GROUP_CHAT" : ownType;
  const inSidebar = useItemPin(teamId ?? "", { itemType, itemId: id });
  const hasFolders = useFoldersAvailable(teamId);

  if (isChatThread(thread)) return hasFolders ? inSidebar : null;
  return teamId && id && streamId ? inStream : null;
}
