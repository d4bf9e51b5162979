import { create } from "zustand";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { activeTeam } from "@/entities/teams/useTeamMutation";

const useLaunches = create<{ running: readonly string[] }>()(() => ({ running: [] }));

const keyOf = (teamId: string, appGlobalId: string) => `${teamId}|${appGlobalId}`;

/** Whether an app of the market is being launched, from whichever screen. */
export function useIsLaunching(): (appGlobalId: string) => boolean {
  const teamId = useActiveWorkspaceId() ?? "";
  const running = useLaunches((state) => state.running);
  return (appGlobalId) => running.includes(keyOf(teamId, appGlobalId));
}

/** Gives how to end it; null while the same app is being launched already. */
export function beginLaunch(appGlobalId: string): (() => void) | null {
  const key = keyOf(activeTeam(), appGlobalId);
  if (useLaunches.getState().running.includes(key)) return null;
  useLaunches.setState(({ running }) => ({ running: [...running, key] }));
  return () => useLaunches.setState(({ running }) => ({ running: running.filter((other) => other !== key) }));
}
