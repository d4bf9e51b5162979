/*
 * Fetches, renames and deletes a single bot through one address. The hook caches the parsed
 * profile by bot id; renaming and deleting don't touch that cache, so refreshing it is up to the
 * caller.
 */
import { useQuery } from "@tanstack/react-query";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { ApiError } from "@/shared/lib/http/ApiError";
import { requestTeamData, type TeamCall } from "@/shared/lib/session/requestTeam";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { parseDigitalUser } from "./botRecords";

const MAX_RETRIES = 2;

/**
 * Encoding keeps an id with a slash within one segment of the path.
 */
const send = (teamId: string, id: string, call: TeamCall) =>
  requestTeamData(teamId, `/digital-users/${encodeURIComponent(id)}`, call);

const fetchDigitalUser = async (teamId: string, id: string, signal: AbortSignal) =>
  parseDigitalUser(await send(teamId, id, { signal }));

export async function renameDigitalUser(teamId: string, id: string, name: string): Promise<void> {
  await send(teamId, id, { method: "PATCH", body: { name } });
}

export async function deleteDigitalUser(teamId: string, id: string): Promise<void> {
  await send(teamId, id, { method: "DELETE" });
}

export function useDigitalUserProfile(botId: string | null, { enabled = true }: { enabled?: boolean } = {}) {
  const teamId = useActiveWorkspaceId();
  // Normalised before it enters the key, and a missing id disables the query.
  const id = normalizeWireId(botId);
  return useQuery({
    queryKey: ["digital-user-profile", id],
    queryFn: ({ signal }) => fetchDigitalUser(teamId ?? "", id ?? "", signal),
    enabled: enabled && Boolean(teamId && id),
    // Failures count from 0, so there are at most three tries. An ApiError below 500, such as a
    // 404, is final at once.
    retry: (failures, error) => failures < MAX_RETRIES && !(error instanceof ApiError && error.status < 500),
    // Every message of the bot asks for it as it scrolls into view.
    retryOnMount: false,
  });
}
