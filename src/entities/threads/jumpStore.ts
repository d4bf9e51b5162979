import { create } from "zustand";

interface MessageJumpRequest {
  threadId: string;
  messageId: string;
  /** Tells two requests for one message apart. */
  nonce: number;
}

interface MessageJumpState {
  request: MessageJumpRequest | null;
  requestJump(threadId: string, messageId: string): void;
  clear(): void;
}

let lastNonce = 0;

/**
 * How pins, files and players outside of the timeline lead to a message. The timeline of that thread takes the request
 * and clears it, also when it is drawn only later.
 */
export const useMessageJumpStore = create<MessageJumpState>()((set) => ({
  request: null,
  requestJump(threadId, messageId) {
    lastNonce += 1;
    set({ request: { threadId, messageId, nonce: lastNonce } });
  },
  clear: () => set({ request: null }),
}));
