import { ApiError } from "@/shared/lib/http/ApiError";
import { requestTeamPath } from "@/shared/lib/session/requestTeam";
import type { MemberId } from "@/shared/lib/wire/ids";
import { type MemberRole, parseTeamOverview, type TeamOverviewSnapshot } from "./records";

type OverviewLoader = (teamId: string, options: { signal?: AbortSignal }) => Promise<TeamOverviewSnapshot>;

let loadFallback: OverviewLoader | null = null;

/** For workspaces whose server has no overview. */
export function registerOverviewFallback(loader: OverviewLoader): void {
  loadFallback = loader;
}

/** Remembered for as long as the page lives. */
const teamsWithoutOverview = new Set<string>();

export async function fetchTeamOverview(teamId: string, signal?: AbortSignal): Promise<TeamOverviewSnapshot> {
  const fallback = loadFallback;
  if (fallback && teamsWithoutOverview.has(teamId)) return fallback(teamId, { signal });
  try {
    return parseTeamOverview(await requestTeamPath(teamId, "/", { signal }));
  } catch (error) {
    const isMissing = error instanceof ApiError && (error.status === 404 || error.status === 410);
    if (!isMissing || !fallback) throw error;
    teamsWithoutOverview.add(teamId);
    return fallback(teamId, { signal });
  }
}

export async function patchTeamMember(
  teamId: string,
  memberId: MemberId,
  body: { type: MemberRole },
  signal?: AbortSignal,
): Promise<void> {
  await requestTeamPath(teamId, `/users/${encodeURIComponent(memberId)}`, { method: "PATCH", body, signal });
}
