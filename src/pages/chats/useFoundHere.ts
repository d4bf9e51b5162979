import { useEffect } from "react";
import { useLocation } from "react-router";
import { noteFoundHere } from "@/entities/teams/workspaceEntry";

/** Remembers, also for a reload and the way back, that the workspace on the screen has the page of this address. */
export function useFoundHere(isFound: boolean): void {
  const { key } = useLocation();
  // biome-ignore lint/correctness/useExhaustiveDependencies: each entry of the history has its own note
  useEffect(() => {
    if (isFound) noteFoundHere();
  }, [isFound, key]);
}
