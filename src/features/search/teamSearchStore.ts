import { create } from "zustand";
import { registerResetStep } from "@/shared/lib/session/resetSteps";

interface TeamSearchState {
  /** The workspace in which the query was typed. */
  teamId: string | null;
  query: string;
  /** The row that Enter opens; -1 for none. */
  highlightedIndex: number;
  rowCount: number;
  /** Counts the wishes to open the highlighted row. */
  openRequests: number;
  setQuery(teamId: string, query: string): void;
  clear(): void;
  setRowCount(count: number): void;
  resetHighlight(): void;
  moveHighlight(step: 1 | -1): void;
  requestOpenHighlighted(): void;
}

const EMPTY = { teamId: null, query: "", highlightedIndex: -1, rowCount: 0 };

/** What the search field tells the list of results, and the other way round. */
export const useTeamSearchStore = create<TeamSearchState>()((set) => ({
  ...EMPTY,
  openRequests: 0,
  setQuery: (teamId, query) => set({ teamId, query, highlightedIndex: -1 }),
  clear: () => set(EMPTY),
  setRowCount: (rowCount) =>
    set(({ highlightedIndex }) => ({
      rowCount,
      highlightedIndex: Math.min(highlightedIndex, rowCount - 1),
    })),
  resetHighlight: () => set({ highlightedIndex: -1 }),
  moveHighlight: (step) =>
    set(({ highlightedIndex, rowCount }) => ({
      highlightedIndex: Math.max(-1, Math.min(highlightedIndex + step, rowCount - 1)),
    })),
  requestOpenHighlighted: () =>
    set(({ highlightedIndex, openRequests }) =>
      highlightedIndex < 0 ? {} : { openRequests: openRequests + 1 },
    ),
}));

registerResetStep(() => useTeamSearchStore.getState().clear());

/** Empty where the query belongs to another workspace. */
export const useTypedQueryText = (teamId: string | null): string =>
  useTeamSearchStore((state) => (teamId !== null && state.teamId === teamId ? state.query : ""));

export const SEARCH_LISTBOX_ID = "team-search-listbox";
export const searchOptionId = (index: number) => `team-search-option-${index}`;
