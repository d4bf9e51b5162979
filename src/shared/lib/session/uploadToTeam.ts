import { getTeamApiBase } from "@/shared/config/apiBase";
import { buildAuthHeaders } from "../http/authHeaders";
import { requestWithProgress } from "../http/upload";
import { asRecord } from "../wire/fields";
import { withTeamToken } from "./withTeamToken";

export interface UploadOptions {
  signal?: AbortSignal;
  onUploadProgress?: (loadedBytes: number, totalBytes: number) => void;
}

/** Sends a form by a path below the workspace's API, however long it takes; gives what the answer holds. */
export async function uploadToTeam(
  teamId: string,
  path: string,
  body: FormData,
  { signal, onUploadProgress }: UploadOptions = {},
): Promise<unknown> {
  const url = getTeamApiBase(teamId) + path;
  const answer = await withTeamToken(
    teamId,
    (token, signal) => {
      const headers = buildAuthHeaders({ token });
      return requestWithProgress<unknown>(url, { method: "POST", headers, body, signal, onUploadProgress });
    },
    { signal },
  );
  return asRecord(answer)?.data;
}
