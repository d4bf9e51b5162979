import { useActiveWorkspaceId } from "@/entities/teams/store";
import { getTeamApiBase } from "@/shared/config/apiBase";
import { ApiError } from "@/shared/lib/http/ApiError";
import { useTypedQuery } from "@/shared/lib/query/useTypedQuery";
import { requestTeam } from "@/shared/lib/session/requestTeam";
import { toTimestampMs } from "@/shared/lib/time";
import { asRecord, asText, parseList } from "@/shared/lib/wire/fields";
import { normalizeWireId } from "@/shared/lib/wire/wireId";

/** The bot of an installed app. */
interface DigitalUser {
  id: string;
  name: string | null;
  /** Who installed it, where the app names no owner. */
  userId: string | null;
  app: { name: string | null; owner: { id: string; name: string | null } | null } | null;
  /** In lower case. */
  capabilities: string[];
  createdAt: number | null;
}

const MAX_RETRIES = 2;

const trimmed = (value: unknown) => asText(value)?.trim() || null;

function parseDigitalUser(value: unknown): DigitalUser | null {
  const wire = asRecord(value);
  const id = normalizeWireId(wire?.id);
  if (!wire || !id) return null;
  const app = asRecord(wire.app);
  const owner = asRecord(app?.owner);
  const ownerId = normalizeWireId(owner?.id);
  return {
    id,
    name: trimmed(wire.name),
    userId: normalizeWireId(wire.user_id),
    app: app && {
      name: trimmed(app.name),
      owner: ownerId ? { id: ownerId, name: trimmed(owner?.name) } : null,
    },
    capabilities: parseList(wire.capabilities, (item) => trimmed(asRecord(item)?.type)?.toLowerCase()),
    createdAt: toTimestampMs(wire.created_date) || toTimestampMs(wire.created_at),
  };
}

async function fetchDigitalUser(teamId: string, id: string, signal: AbortSignal) {
  const url = `${getTeamApiBase(teamId)}/digital-users/${encodeURIComponent(id)}`;
  return parseDigitalUser(asRecord(await requestTeam(teamId, url, { signal }))?.data);
}

export function useDigitalUserProfile(botId: string | null, { enabled = true }: { enabled?: boolean } = {}) {
  const teamId = useActiveWorkspaceId();
  const id = normalizeWireId(botId);
  return useTypedQuery("digital-user-profile", {
    queryKey: ["digital-user-profile", id],
    queryFn: ({ signal }) => fetchDigitalUser(teamId ?? "", id ?? "", signal),
    enabled: enabled && Boolean(teamId && id),
    retry: (failures, error) => failures < MAX_RETRIES && !(error instanceof ApiError && error.status < 500),
    // Every message of the bot asks for it as it scrolls into view.
    retryOnMount: false,
  });
}
