import type { CallConversation, CallDisconnect, CallSession } from "./callSession";

interface CallSessionOptions {
  place: Omit<CallConversation, "title">;
  /** As the participants of the call are named, without "user:". */
  viewerId: string | null;
  /** A guest's own, in place of the workspace's. */
  token?: string;
  onServerDisconnect?: (why: CallDisconnect, threadId: string) => void;
}

/** One for each window: the call's page has it, or on phones the call over the app. */
export function useCallSession(_options: CallSessionOptions): CallSession {
  throw new Error("Calls can't be joined yet");
}
