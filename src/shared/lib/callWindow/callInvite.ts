import { asNumeric, toIdString } from "../wire/fields";
import { kind } from "../wire/record";

/** Somebody calls the user. */
export interface CallInvite {
  callId: string;
  /** Tells the invitations into one call apart. */
  inviteId: string | null;
  /** The user may have gone to another workspace before he answers. */
  teamId: string;
  threadId: string;
  streamId: string | null;
  contour: "chat" | "stream";
  title: string;
  initiatorName: string;
  initiatorAvatarUrl: string | null;
  initiatorIsBot: boolean;
  expiresAtMs: number;
}

/** How long it rings when the service doesn't say. */
export const CALL_INVITE_DEFAULT_TTL_MS = 45_000;

/** Of calls and invitations. Some services write "null" where there is none. */
export const inviteId = kind((value) => {
  const id = toIdString(value);
  return id === "null" ? null : id;
});

/** Sent as epoch seconds, kept as epoch ms. */
export const inviteTime = kind((value) => {
  const seconds = asNumeric(value);
  return seconds === null ? null : seconds * 1000;
});
