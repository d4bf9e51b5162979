import { create } from "zustand";

/** Asks whether to take over a call whose window this tab can't bring to the front. */
export const useCallElsewhereDialogStore = create<{ isOpen: boolean }>()(() => ({ isOpen: false }));

export const openCallElsewhereDialog = () => useCallElsewhereDialogStore.setState({ isOpen: true });
export const closeCallElsewhereDialog = () => useCallElsewhereDialogStore.setState({ isOpen: false });
