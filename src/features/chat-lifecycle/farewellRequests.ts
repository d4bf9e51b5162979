import { createRequestStore } from "@/shared/lib/react/createRequestStore";

interface ChatRequest {
  teamId: string;
  chatId: string;
  title: string;
}

export const useLeaveChatRequestStore = createRequestStore<ChatRequest>();
/** An open chat needs no title to be told from others. */
export const useDeleteChatRequestStore = createRequestStore<
  Omit<ChatRequest, "title"> & Partial<ChatRequest>
>();

interface GuestThreadRequest {
  teamId: string;
  streamId: string;
  threadId: string;
  title: string;
}

/** By somebody who was let into one chat of a stream. */
export const useGuestThreadLeaveRequestStore = createRequestStore<GuestThreadRequest>();
