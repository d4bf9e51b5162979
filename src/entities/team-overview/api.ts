import { ApiError } from "@/shared/lib/http/ApiError";
import { readListPage } from "@/shared/lib/http/readListPage";
import { requestTeamPath } from "@/shared/lib/session/requestTeam";
import { parseList } from "@/shared/lib/wire/fields";
import type { MemberId } from "@/shared/lib/wire/ids";
import { id, type Parsed, record, text } from "@/shared/lib/wire/record";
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

const parseThreadName = record({ id: id("id"), name: text("title").or("") });

/** Of these chats the ones that lie in the stream. */
export async function fetchThreadNames(
  teamId: string,
  streamId: string,
  threadIds: readonly string[],
): Promise<Parsed<typeof parseThreadName>[]> {
  const query = new URLSearchParams({ thread_id: threadIds.join(","), limit: String(threadIds.length) });
  const path = `/streams/${encodeURIComponent(streamId)}/threads?${query}`;
  return parseList(readListPage(await requestTeamPath(teamId, path), ["threads"]).items, parseThreadName);
}

export async function patchTeamMember(
  teamId: string,
  memberId: MemberId,
  body: { type: MemberRole },
  signal?: AbortSignal,
): Promise<void> {
  await requestTeamPath(teamId, `/users/${encodeURIComponent(memberId)}`, { method: "PATCH", body, signal });
}
