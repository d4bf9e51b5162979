import { create } from "zustand";
import { normalizeWireId } from "@/shared/lib/wire/wireId";

export interface StreamPlace {
  streamId: string;
  threadId: string;
}

interface ChatConversionState {
  converted: Readonly<Record<string, StreamPlace>>;
  markConverted(chatId: unknown, place: StreamPlace): void;
}

/** Where chats went that became chats of a stream, so that an open one can be followed. */
export const useChatConversionStore = create<ChatConversionState>()((set) => ({
  converted: {},
  markConverted(chatId, place) {
    const id = normalizeWireId(chatId);
    if (id) set(({ converted }) => ({ converted: { ...converted, [id]: place } }));
  },
}));
