/*
 * Keeps shared client state about bridges: which bridge's panel is open, which bridge is to be
 * left or deleted, and the newest outside read mark of each dialog. Read marks are written and
 * looked up under the same `outsideDialogKey`, and an incoming mark replaces the known one unless
 * it is older or the same. The reset step at the end empties all four stores together, so a new
 * store here needs its own line there.
 */
import { create } from "zustand";
import { outsideDialogKey } from "@/shared/lib/addresses/bridgeDialogs";
import { createRequestStore } from "@/shared/lib/react/createRequestStore";
import { registerResetStep } from "@/shared/lib/session/resetSteps";

interface BridgePanelState {
  /** The bridge whose details are open. */
  bridgeId: string | null;
  open(bridgeId: string): void;
  close(): void;
}

export const useBridgePanelStore = create<BridgePanelState>()((set) => ({
  bridgeId: null,
  open: (bridgeId) => set({ bridgeId }),
  close: () => set({ bridgeId: null }),
}));

export interface BridgeActionRequest {
  teamId: string;
  bridgeId: string;
  title: string;
}

export const useLeaveBridgeRequestStore = createRequestStore<BridgeActionRequest>();
export const useDeleteBridgeRequestStore = createRequestStore<BridgeActionRequest>();

/** Under which name its unsaved description is kept. */
export const unsavedBridge = (teamId: string, bridgeId: string): string => `${teamId} bridge ${bridgeId}`;

/** The newest message of a dialog that somebody outside has read, and when. */
interface BridgePeerRead {
  messageId: string;
  readAt: number;
}

interface BridgePeerReadState {
  /** By `outsideDialogKey`. */
  byDialog: Readonly<Record<string, BridgePeerRead>>;
  setPeerRead(bridgeId: string, dialogId: string, peerRead: BridgePeerRead): void;
}

export const useBridgePeerReadStore = create<BridgePeerReadState>()((set) => ({
  byDialog: {},
  setPeerRead: (bridgeId, dialogId, peerRead) =>
    set((state) => {
      const key = outsideDialogKey(bridgeId, dialogId);
      const known = state.byDialog[key];
      // With {m1, 100} known, {m2, 90} and a repeated {m1, 100} are dropped, while {m2, 100}
      // replaces it, as another message may be read in the same instant. Returning `state` itself
      // keeps zustand from notifying subscribers.
      const isOld =
        known &&
        (known.readAt > peerRead.readAt ||
          (known.readAt === peerRead.readAt && known.messageId === peerRead.messageId));
      return isOld ? state : { byDialog: { ...state.byDialog, [key]: peerRead } };
    }),
}));

/**
 * Undefined while either id is missing or no read mark is known. The selector hands out the stored
 * object itself, so a change in another dialog doesn't render the component again.
 */
export const useBridgePeerRead = (bridgeId: string | null, dialogId: string | null) =>
  useBridgePeerReadStore(({ byDialog }) =>
    bridgeId && dialogId ? byDialog[outsideDialogKey(bridgeId, dialogId)] : undefined,
  );

registerResetStep(() => {
  useBridgePanelStore.getState().close();
  useLeaveBridgeRequestStore.getState().consume();
  useDeleteBridgeRequestStore.getState().consume();
  // `setState` merges, so `setPeerRead` survives the reset.
  useBridgePeerReadStore.setState({ byDialog: {} });
});
