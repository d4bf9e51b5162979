import { type ThreadResource, threadResourcePath } from "@/shared/lib/addresses/threadPaths";
import { ApiError } from "@/shared/lib/http/ApiError";
import { readResponseBody, recordIn } from "@/shared/lib/http/answer";
import { buildAuthHeaders } from "@/shared/lib/http/authHeaders";
import { readResponseWithProgress } from "@/shared/lib/http/download";
import { readErrorFields } from "@/shared/lib/http/errors";
import { requestTeam } from "@/shared/lib/session/requestTeam";
import { withTeamToken } from "@/shared/lib/session/withTeamToken";
import { toTimestampMs } from "@/shared/lib/time";
import { asNumber, asRecord } from "@/shared/lib/wire/fields";
import { type Parsed, record, secureUrl, whole } from "@/shared/lib/wire/record";

/** An address that needs no token, for a while. */
export type SignedAttachmentUrl = Parsed<typeof parseSignedUrl>;
const parseSignedUrl = record({
  url: secureUrl("url"),
  expiresAt: whole(
    ({ expires_date, expires_at, expires_in }) =>
      asNumber(expires_date) ??
      toTimestampMs(expires_at) ??
      // Without any word of its end the address is renewed at the next use.
      Date.now() + 1000 * (asNumber(expires_in) ?? 0),
  ),
});

interface Options {
  resource?: ThreadResource;
  streamId?: string | null;
  signal?: AbortSignal;
}

/** Without a time limit: a large file may take as long as it needs. */
export const getThreadAttachment = (
  teamId: string,
  threadId: string,
  attachmentId: string,
  { onProgress, ...options }: Options & DownloadOptions = {},
): Promise<Blob> =>
  downloadTeamFile(teamId, pathOf(teamId, threadId, attachmentId, options), {
    onProgress,
    signal: options.signal,
  });

interface DownloadOptions {
  signal?: AbortSignal;
  onProgress?: (receivedBytes: number, totalBytes: number | null) => void;
}

/** With the workspace's token, so never from another host. */
export function downloadTeamFile(
  teamId: string,
  url: string,
  { signal, onProgress }: DownloadOptions = {},
): Promise<Blob> {
  return withTeamToken(
    teamId,
    async (token) => {
      const response = await fetch(url, { headers: buildAuthHeaders({ token }), signal });
      if (response.ok) return readResponseWithProgress(response, onProgress);
      const { status, headers } = response;
      const body = await readResponseBody(response).catch(() => undefined);
      throw new ApiError({ status, url: response.url || url, headers, body, ...readErrorFields(body) });
    },
    { signal },
  );
}

export function getThreadAttachmentUrl(
  teamId: string,
  threadId: string,
  attachmentId: string,
  options: Options = {},
): Promise<SignedAttachmentUrl> {
  return requestSignedUrl(teamId, `${pathOf(teamId, threadId, attachmentId, options)}/url`, options);
}

/** The picture in the preview of a message's link. */
export function getMessageWebPageImageUrl(
  teamId: string,
  threadId: string,
  messageId: string,
  options: Options = {},
): Promise<SignedAttachmentUrl> {
  const thread = threadResourcePath(teamId, threadId, options);
  const url = `${thread}/messages/${encodeURIComponent(messageId)}/web_page/image/url`;
  return requestSignedUrl(teamId, url, options);
}

function pathOf(teamId: string, threadId: string, attachmentId: string, options: Options): string {
  return `${threadResourcePath(teamId, threadId, options)}/attachments/${encodeURIComponent(attachmentId)}`;
}

async function requestSignedUrl(
  teamId: string,
  url: string,
  { signal }: Options,
): Promise<SignedAttachmentUrl> {
  return recordIn(asRecord(await requestTeam(teamId, url, { signal }))?.data, parseSignedUrl, url);
}
