import { asRecord, asText } from "../wire/fields";

/** The service no longer passes a topic on; its reason says whether joining again can help. */
export const RELAY_LOST = "relay_lost";
/** The events' numbers begin anew. */
export const PTS_RESET = "pts_reset";

export function readPayloadReason(payload: unknown): string | null {
  return asText(asRecord(payload)?.reason) || null;
}

export function isFinalRelayLoss(reason: string | null): boolean {
  return reason === "join_refused" || reason === "access_revoked";
}
