import { useLayoutEffect } from "react";
import { create } from "zustand";
import { useTeamsStore } from "@/entities/teams/store";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import { useTeamSearchStore } from "./teamSearchStore";

/** A conversation that can be searched by itself. */
export interface SearchTarget {
  threadId: string;
  kind: "chat" | "thread";
  title: string;
}

interface SearchPanelState {
  isSearchOpen: boolean;
  /** Null searches everywhere. */
  searchScope: SearchTarget | null;
  /** Rises whenever the field is to take the focus. */
  searchFocusTick: number;
  /** The conversation on the screen. */
  searchTarget: SearchTarget | null;
  openSearch(): void;
  openSearchIn(scope: SearchTarget | null): void;
  clearSearchScope(): void;
  closeSearch(): void;
}

const CLOSED = { isSearchOpen: false, searchScope: null };

export const useSearchPanelStore = create<SearchPanelState>()((set, get) => {
  const openIn = (searchScope: SearchTarget | null) =>
    set(({ searchFocusTick }) => ({
      isSearchOpen: true,
      searchScope,
      searchFocusTick: searchFocusTick + 1,
    }));
  return {
    ...CLOSED,
    searchFocusTick: 0,
    searchTarget: null,
    openSearch: () => openIn(get().searchTarget),
    openSearchIn: openIn,
    clearSearchScope: () => set({ searchScope: null }),
    closeSearch: () => set(CLOSED),
  };
});

const closeSearch = () => useSearchPanelStore.getState().closeSearch();

registerResetStep(closeSearch);

/** Next time it begins with an empty field. */
export function endSearch(): void {
  useTeamSearchStore.getState().clear();
  closeSearch();
}

// The conversation that was searched is in no other workspace.
useTeamsStore.subscribe(({ activeWorkspaceId }, { activeWorkspaceId: before }) => {
  if (before !== null && activeWorkspaceId !== before) closeSearch();
});

/** While it is shown, a conversation is where the search begins. */
export function useSearchTarget({
  threadId,
  kind,
  title = "",
}: {
  threadId: string | null;
  kind: SearchTarget["kind"];
  title?: string;
}): void {
  // Who leaves a conversation and searches at once searches everywhere.
  useLayoutEffect(() => {
    if (!threadId) return;
    const searchTarget = { threadId, kind, title };
    useSearchPanelStore.setState({ searchTarget });
    return () =>
      useSearchPanelStore.setState((state) =>
        // The next conversation may have come before this one has gone.
        state.searchTarget === searchTarget ? { searchTarget: null } : {},
      );
  }, [threadId, kind, title]);
}
