import { ApiError } from "@/shared/lib/http/ApiError";
import { isRetryableErrorCode } from "@/shared/lib/http/errors";
import { requestTeamRecord } from "@/shared/lib/session/requestTeam";
import { asNumber, asRecord, asText } from "@/shared/lib/wire/fields";
import { type AppsLayout, parseAppsLayout, sanitizeAppsLayoutForWrite } from "./model";

/** What the service holds; without a layout as long as the viewer has arranged nothing. */
export interface AppsLayoutEnvelope {
  layout: AppsLayout | null;
  version: number;
}

export const parseVersion = (value: unknown): number | null => {
  const version = asNumber(value);
  return version !== null && Number.isSafeInteger(version) && version >= 0 ? version : null;
};

export function parseAppsLayoutEnvelope(value: unknown): AppsLayoutEnvelope | null {
  const wire = asRecord(value);
  const version = parseVersion(wire?.version);
  return wire && version !== null ? { layout: parseAppsLayout(wire.layout), version } : null;
}

const PATH = "/apps/layout";

export const fetchAppsLayout = (teamId: string) => requestTeamRecord(teamId, PATH, parseAppsLayoutEnvelope);

/** Fails when another device has changed the layout since that version. */
export function writeAppsLayout(teamId: string, { layout, version }: AppsLayoutEnvelope) {
  const body = { layout: sanitizeAppsLayoutForWrite(layout ?? []), base_version: version };
  return requestTeamRecord(teamId, PATH, parseAppsLayoutEnvelope, { method: "PUT", body });
}

type LayoutFailure =
  /** Somebody was first: what the service holds now, where it says so. */
  | { is: "conflict"; current: AppsLayoutEnvelope | null }
  | { is: "unsupported" }
  | { is: "invalid"; reason: string | null }
  | { is: "transient" };

export function classifyLayoutFailure(error: unknown): LayoutFailure {
  const answer = answerIn(error);
  if (!answer) return { is: "transient" };
  const { status, errorCode, body } = answer;
  const data = asRecord(body)?.data;
  if (status === 403 || status === 404) return { is: "unsupported" };
  if (status === 409) {
    const isOurs = !errorCode || errorCode === "APPS_LAYOUT_VERSION_CONFLICT";
    return { is: "conflict", current: isOurs ? parseAppsLayoutEnvelope(data) : null };
  }
  if (status === 400 && !isRetryableErrorCode(errorCode)) {
    return { is: "invalid", reason: asText(asRecord(data)?.reason) ?? errorCode };
  }
  return { is: "transient" };
}

/** A refused right comes with the answer as its cause. */
const answerIn = (error: unknown): ApiError | null =>
  error instanceof ApiError
    ? error
    : error instanceof Error && error.cause instanceof ApiError
      ? error.cause
      : null;
