import type { ShareTarget } from "@/entities/apps/api";
import { isChatThread, isPersonalChat, isSystemChat } from "@/entities/threads/kinds";
import type { ThreadAbout } from "@/features/conversation/threadData";
import type { AssistPlace } from "./composerAssistants";

type Thread = Pick<ThreadAbout, "id" | "type" | "resource" | "streamId" | "outside">;

const isChat = (thread: Thread) => thread.resource === "chat" || isChatThread(thread);

/** The conversation, as an assistant is told. */
export function assistPlaceOf(thread: Thread): AssistPlace {
  if (thread.outside) {
    const { bridgeId, dialogId } = thread.outside;
    return { thread: { threadId: dialogId, streamId: null, bridgeId }, isChat: false };
  }
  const streamId = isChat(thread) ? null : (thread.streamId ?? null);
  return { thread: { threadId: thread.id, streamId, bridgeId: null }, isChat: isChat(thread) };
}

/** Whose people get an app that is shared there. */
export function shareTargetOf(thread: Thread): ShareTarget | null {
  const { id, streamId } = thread;
  if (thread.resource === "bridge_dialog" || isSystemChat(thread)) return null;
  if (isChat(thread)) return { kind: isPersonalChat(thread) ? "PERSONAL_CHAT" : "GROUP_CHAT", id };
  return streamId ? { kind: "STREAM_THREAD", id, streamId } : null;
}
