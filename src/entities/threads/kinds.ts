import type { ThreadType } from "@/entities/messages/payloads";
import type { ThreadDetails } from "./records";

interface TypedThread {
  type?: string | null;
}

const isOf = (type: ThreadType) => (thread: TypedThread) => (thread.type ?? "STREAM_THREAD") === type;

export const isStreamThread = isOf("STREAM_THREAD");
export const isPersonalChat = isOf("PERSONAL_CHAT");
export const isGroupChat = isOf("GROUP_CHAT");
/** The service's own messages to the viewer. */
export const isSystemChat = isOf("SYSTEM_CHAT");

export const isChatThread = (thread: TypedThread) =>
  isPersonalChat(thread) || isGroupChat(thread) || isSystemChat(thread);

/** Whether it is among the threads of this stream; it may be in several. */
export const standsIn = (id: string, { streams, streamId = id }: ThreadDetails): boolean =>
  streams ? streams.some((stream) => stream.id === id) : streamId === id;
