import { create } from "zustand";
import type { OfferUndo } from "@/shared/lib/offerUndo";
import { registerResetStep } from "@/shared/lib/session/resetSteps";

/** The conversation in which messages are chosen. */
interface SelectionScope {
  kind: "stream-thread";
  threadId: string;
}

/** What is done with chosen messages needs this of each. Their rows may be gone by then. */
export interface MessageSnapshot {
  uuid: string;
  authorName: string;
  /** As it is read; missing when the message has no text. */
  textPreview?: string;
  hasAttachments: boolean;
  scope: SelectionScope;
  createdAt: number | null;
  /** Only where the viewer may delete it. */
  remove?: (offerUndo: OfferUndo) => Promise<void>;
}

interface MessageSelectionState {
  isSelectionMode: boolean;
  selectionScope: SelectionScope | null;
  /** By id, in the order in which they were chosen. */
  selectedSnapshots: ReadonlyMap<string, MessageSnapshot>;
  /** Where a range begins. */
  anchorUuid: string | null;
  /** Of the dialog that forwards. */
  isDialogOpen: boolean;
  dialogSources: readonly MessageSnapshot[];

  enterSelection(scope: SelectionScope): void;
  exitSelection(): void;
  toggleMessage(snapshot: MessageSnapshot): void;
  selectRange(snapshot: MessageSnapshot): void;
  /** For a message that is gone. */
  dropMessage(uuid: string): void;
  /** Without sources: for everything that is chosen. */
  openDialog(sources?: readonly MessageSnapshot[]): void;
  closeDialog(reason: "done" | "cancel"): void;
}

const MAX_SELECTED = 100;
const NOTHING: ReadonlyMap<string, MessageSnapshot> = new Map();
const OFF = { isSelectionMode: false, selectionScope: null, selectedSnapshots: NOTHING };

/** In the order in which they were written, however they were chosen. */
export const inOrder = (selected: MessageSelectionState["selectedSnapshots"]): MessageSnapshot[] =>
  [...selected.values()].sort((a, b) => (a.createdAt ?? 0) - (b.createdAt ?? 0));

/** The messages that were shown since choosing began: a range takes from these. */
const shown = new Map<string, MessageSnapshot>();

export function registerSelectableSnapshot(snapshot: MessageSnapshot): void {
  shown.set(snapshot.uuid, snapshot);
}

export const useMessageSelectionStore = create<MessageSelectionState>()((set, get) => ({
  ...OFF,
  anchorUuid: null,
  isDialogOpen: false,
  dialogSources: [],

  enterSelection(scope) {
    shown.clear();
    set({ isSelectionMode: true, selectionScope: scope, selectedSnapshots: NOTHING, anchorUuid: null });
  },

  exitSelection() {
    shown.clear();
    set({ ...OFF, anchorUuid: null });
  },

  toggleMessage(snapshot) {
    const { uuid } = snapshot;
    const selected = new Map(get().selectedSnapshots);
    if (!selected.delete(uuid)) {
      if (selected.size >= MAX_SELECTED) return;
      selected.set(uuid, snapshot);
    }
    set({ selectedSnapshots: selected, anchorUuid: uuid });
  },

  selectRange(snapshot) {
    const { anchorUuid, selectedSnapshots, toggleMessage } = get();
    const from = anchorUuid === null ? undefined : shown.get(anchorUuid)?.createdAt;
    const to = snapshot.createdAt;
    if (from === undefined || from === null || to === null) return toggleMessage(snapshot);
    registerSelectableSnapshot(snapshot);
    const selected = new Map(selectedSnapshots);
    const { threadId } = snapshot.scope;
    const between = [...shown.values()]
      .flatMap((other) => {
        const time = other.createdAt;
        const isBetween = time !== null && time >= Math.min(from, to) && time <= Math.max(from, to);
        return isBetween && other.scope.threadId === threadId ? { time, other } : [];
      })
      .sort((a, b) => a.time - b.time);
    for (const { other } of between) {
      if (selected.size >= MAX_SELECTED) break;
      if (!selected.has(other.uuid)) selected.set(other.uuid, other);
    }
    set({ selectedSnapshots: selected, anchorUuid: snapshot.uuid });
  },

  dropMessage(uuid) {
    shown.delete(uuid);
    const selected = new Map(get().selectedSnapshots);
    if (selected.delete(uuid)) set({ selectedSnapshots: selected });
  },

  openDialog(sources = inOrder(get().selectedSnapshots)) {
    shown.clear();
    set({ ...OFF, isDialogOpen: true, dialogSources: sources });
  },

  closeDialog(reason) {
    set({ isDialogOpen: false, ...(reason === "done" && { dialogSources: [] }) });
  },
}));

registerResetStep(() => {
  useMessageSelectionStore.getState().exitSelection();
  useMessageSelectionStore.getState().closeDialog("done");
});
