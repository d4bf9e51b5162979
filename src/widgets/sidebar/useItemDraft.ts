import { findDraftTextForThread, useThreadDraftsStore } from "@/entities/drafts/store";

/** What stands unsent in a chat, in whatever workspace it was written. */
export const useItemDraft = (chatId: string, { enabled }: { enabled: boolean }): string | undefined =>
  useThreadDraftsStore(({ drafts }) => (enabled && findDraftTextForThread(drafts, chatId)) || undefined);
