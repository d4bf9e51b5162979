import { create } from "zustand";

interface NewStreamChatDialog {
  /** Null while it is closed. */
  streamId: string | null;
  open(streamId: string): void;
  close(): void;
}

export const useNewStreamChatDialogStore = create<NewStreamChatDialog>()((set) => ({
  streamId: null,
  open: (streamId) => set({ streamId }),
  close: () => set({ streamId: null }),
}));

export const openNewStreamChatDialog = (streamId: string) =>
  useNewStreamChatDialogStore.getState().open(streamId);
