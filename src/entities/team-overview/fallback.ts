import { getTeamApiBase } from "@/shared/config/apiBase";
import { ApiError } from "@/shared/lib/http/ApiError";
import { readErrorFields } from "@/shared/lib/http/errors";
import { requestTeam } from "@/shared/lib/session/requestTeam";
import { asRecord } from "@/shared/lib/wire/fields";
import { parseTeamOverview, type TeamOverviewSnapshot } from "./records";

/** The overview of a workspace whose server has none: its streams alone. */
export async function loadStreamsOverview(
  teamId: string,
  { signal }: { signal?: AbortSignal } = {},
): Promise<TeamOverviewSnapshot> {
  const url = `${getTeamApiBase(teamId)}/streams`;
  const body = await requestTeam(teamId, url, { signal });
  const wire = asRecord(body);
  const { errorCode, serverMessage } = readErrorFields(body);
  if (errorCode !== null) {
    const message = serverMessage || `overview fallback: error envelope in 200 response (${errorCode})`;
    throw new ApiError({ status: 502, url, body, errorCode, serverMessage, message });
  }
  const streams = wire ? (wire.data ?? wire.streams ?? []) : body || [];
  if (!Array.isArray(streams)) {
    const message = "overview fallback: /streams response is not a list";
    throw new ApiError({ status: 502, url, body, message });
  }
  return parseTeamOverview({ data: { streams }, partial: wire?.partial });
}
