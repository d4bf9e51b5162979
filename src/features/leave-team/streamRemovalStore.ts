import { create } from "zustand";

export interface StreamRemoval {
  streamId: string;
  title: string;
  /** The viewer left, and was not taken out by somebody else. */
  selfLeave: boolean;
}

interface StreamRemovalState {
  last: StreamRemoval | null;
  report(removal: StreamRemoval): void;
}

/** The stream that the viewer was in until a moment ago. Each report is news, also an equal one. */
export const streamRemovalStore = create<StreamRemovalState>()((set) => ({
  last: null,
  report: (last) => set({ last }),
}));
