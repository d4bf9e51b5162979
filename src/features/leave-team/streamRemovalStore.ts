import { create } from "zustand";
import { registerResetStep } from "@/shared/lib/session/resetSteps";

export interface StreamRemoval {
  teamId: string;
  streamId: string;
  title: string;
  /** The viewer left, and was not taken out by somebody else. */
  selfLeave: boolean;
}

interface StreamRemovalState {
  /** Each report is news, also an equal one. */
  last: StreamRemoval | null;
  /** All that the viewer was taken out of since the page was loaded; some may have taken him in again. */
  leftIds: readonly string[];
  report(removal: StreamRemoval): void;
}

/** The streams that the viewer was in until a moment ago. */
export const streamRemovalStore = create<StreamRemovalState>()((set) => ({
  last: null,
  leftIds: [],
  report: (last) => set(({ leftIds }) => ({ last, leftIds: [...leftIds, last.streamId] })),
}));
registerResetStep(() => streamRemovalStore.setState({ last: null, leftIds: [] }));
