import { getTeamApiBase } from "@/shared/config/apiBase";
import { ApiError } from "@/shared/lib/http/ApiError";
import { requestTeam } from "@/shared/lib/session/requestTeam";
import { mergePartialOverview } from "./partialOverview";
import { type MemberRole, parseTeamOverview, type TeamOverviewSnapshot } from "./records";

type OverviewLoader = (teamId: string, options: { signal?: AbortSignal }) => Promise<TeamOverviewSnapshot>;
type OverviewTransform = (snapshot: TeamOverviewSnapshot) => TeamOverviewSnapshot;

let loadFallback: OverviewLoader | null = null;
let transform: OverviewTransform | null = null;

/** For workspaces whose server has no overview. */
export function registerOverviewFallback(loader: OverviewLoader): void {
  loadFallback = loader;
}

/** Sees every fetched overview before anybody else. */
export function registerOverviewTransform(next: OverviewTransform): void {
  transform = next;
}

/** Remembered for as long as the page lives. */
const teamsWithoutOverview = new Set<string>();

export async function fetchTeamOverview(teamId: string, signal?: AbortSignal): Promise<TeamOverviewSnapshot> {
  const snapshot = await fetchOrFallBack(teamId, signal);
  return transform ? transform(snapshot) : snapshot;
}

async function fetchOrFallBack(teamId: string, signal?: AbortSignal): Promise<TeamOverviewSnapshot> {
  const fallback = loadFallback;
  if (fallback && teamsWithoutOverview.has(teamId)) return fallback(teamId, { signal });
  try {
    return parseTeamOverview(await requestTeam(teamId, `${getTeamApiBase(teamId)}/`, { signal }));
  } catch (error) {
    const isMissing = error instanceof ApiError && (error.status === 404 || error.status === 410);
    if (!isMissing || !fallback) throw error;
    teamsWithoutOverview.add(teamId);
    return fallback(teamId, { signal });
  }
}

const loads = new Map<string, Promise<TeamOverviewSnapshot>>();
const results = new Map<string, TeamOverviewSnapshot>();

/**
 * For where no component is mounted. Calls at the same time share one request; what it remembers is its own and not
 * what the query cache holds.
 */
export function loadTeamOverview(teamId: string): Promise<TeamOverviewSnapshot> {
  const running = loads.get(teamId);
  if (running) return running;
  const isCurrent = () => loads.get(teamId) === load;
  const load = fetchTeamOverview(teamId).then(
    (fetched) => {
      // Not ours any more after a reset: another account may be signed in by now.
      if (!isCurrent()) return fetched;
      loads.delete(teamId);
      const previous = results.get(teamId);
      const result = fetched.partial && previous ? mergePartialOverview(previous, fetched) : fetched;
      results.set(teamId, result);
      return result;
    },
    (error) => {
      if (isCurrent()) loads.delete(teamId);
      throw error;
    },
  );
  loads.set(teamId, load);
  return load;
}

export function resetTeamOverviewLoader(): void {
  loads.clear();
  results.clear();
}

export async function patchTeamMember(
  teamId: string,
  memberId: string,
  body: { type: MemberRole },
  signal?: AbortSignal,
): Promise<void> {
  const url = `${getTeamApiBase(teamId)}/users/${encodeURIComponent(memberId)}`;
  await requestTeam(teamId, url, { method: "PATCH", body, signal });
}
