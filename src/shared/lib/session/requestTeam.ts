import { getTeamApiBase } from "@/shared/config/apiBase";
import { recordIn } from "../http/answer";
import { apiRequest } from "../http/apiRequest";
import { buildAuthHeaders } from "../http/authHeaders";
import { asRecord } from "../wire/fields";
import { withTeamToken } from "./withTeamToken";

export interface TeamCall {
  method?: "GET" | "POST" | "PATCH" | "PUT" | "DELETE";
  /** Sent as JSON, unless it is a form. */
  body?: FormData | object;
  signal?: AbortSignal;
  /** Goes on when the page is left. */
  keepalive?: boolean;
  /** Null: no limit. */
  timeoutMs?: number | null;
}

/** One call to a workspace's API; gives the parsed body of the answer. */
export function requestTeam(
  teamId: string,
  url: string,
  { body, signal, ...call }: TeamCall = {},
): Promise<unknown> {
  return withTeamToken(
    teamId,
    (token, signal) =>
      apiRequest<unknown>(url, {
        ...call,
        headers: buildAuthHeaders({ token }),
        body: body instanceof FormData ? body : body && JSON.stringify(body),
        signal,
      }),
    { signal },
  );
}

/** The same by a path below the workspace's API. */
export const requestTeamPath = (teamId: string, path: string, call?: TeamCall) =>
  requestTeam(teamId, getTeamApiBase(teamId) + path, call);

/** What the answer holds, if anything. */
export const requestTeamData = async (teamId: string, path: string, call?: TeamCall): Promise<unknown> =>
  asRecord(await requestTeamPath(teamId, path, call))?.data;

/** The same where it must be there. */
export const requestTeamRecord = async <T>(
  teamId: string,
  path: string,
  parse: (data: unknown) => T | null,
  call?: TeamCall,
): Promise<T> => recordIn(await requestTeamData(teamId, path, call), parse, path);
