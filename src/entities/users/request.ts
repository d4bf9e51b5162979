import { getAuthApiBase, getTeamApiBase } from "@/shared/config/apiBase";
import { apiRequest } from "@/shared/lib/http/apiRequest";
import { buildAuthHeaders } from "@/shared/lib/http/authHeaders";
import { sessionIdentityKey } from "@/shared/lib/session/identity";
import { requestWithAuthSession } from "@/shared/lib/session/requestWithAuthSession";
import { readLocalJson, writeLocalJson } from "@/shared/lib/storage/localStore";
import { isPlainRecord } from "@/shared/lib/wire/fields";

interface AccountRequest {
  method?: "POST" | "PATCH" | "PUT" | "DELETE";
  body?: FormData | object;
  signal?: AbortSignal;
}

/** A call to the sign-in service, with the user's own token. Answers with what the envelope holds. */
export function requestAccount(path: string, request?: AccountRequest): Promise<unknown> {
  return send(getAuthApiBase() + path, request);
}

const startKey = (path: string) => `qlo.start.v1:${sessionIdentityKey()}${path}`;

const askedAhead = new Map<string, Promise<unknown>>();

/** For `requestForStart`, which will be called for it in a moment. */
export function askAhead(path: string): void {
  askedAhead.set(
    startKey(path),
    requestAccount(path).catch(() => null),
  );
}

/** For what no start can do without: the next one may get no answer, and recalls this one. */
export async function requestForStart(path: string): Promise<unknown> {
  const key = startKey(path);
  const ahead = askedAhead.get(key);
  askedAhead.delete(key);
  const data = (await ahead) ?? (await requestAccount(path));
  // The session may have ended meanwhile.
  if (key === startKey(path)) writeLocalJson(key, data);
  return data;
}

export const recallForStart = (path: string): unknown => readLocalJson(startKey(path));

/**
 * A call to the API of the workspaces with the user's own token: about people, or from somebody who is in none yet. A
 * refusal there must not sign anybody out.
 */
export function requestWithoutTeam(path: string, request?: AccountRequest): Promise<unknown> {
  return send(getTeamApiBase("") + path, request, "http-error");
}

async function send(
  url: string,
  { method, body, signal }: AccountRequest = {},
  on401AfterRefresh?: "http-error",
): Promise<unknown> {
  const isForm = body instanceof FormData;
  const answer = await requestWithAuthSession(
    (token) =>
      apiRequest<unknown>(url, {
        method,
        signal,
        headers: buildAuthHeaders({ token, json: body !== undefined && !isForm }),
        body: isForm ? body : body && JSON.stringify(body),
      }),
    { signal, on401AfterRefresh },
  );
  return isPlainRecord(answer) && "data" in answer ? answer.data : answer;
}
