import { create } from "zustand";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import type { TransferOffer } from "./records";

/** What is to be handed over. */
export interface TransferRequest {
  kind: TransferOffer["kind"];
  /** Of installations, or of apps in the catalog. */
  itemIds: readonly string[];
}

interface TransferDialogState {
  request: TransferRequest | null;
  open(request: TransferRequest): void;
  close(): void;
}

/** How a menu anywhere asks for the dialog that offers apps to somebody. */
export const useTransferDialogStore = create<TransferDialogState>()((set) => ({
  request: null,
  open: (request) => set({ request }),
  close: () => set({ request: null }),
}));

registerResetStep(() => useTransferDialogStore.getState().close());
