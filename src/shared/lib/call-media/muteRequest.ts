import { asRecord } from "../wire/fields";
import { parseJson } from "../wire/parseJson";

export const MODERATION_TOPIC = "moderation";

/** Somebody in the call asks somebody else to turn his microphone off. */
export interface MuteRequest {
  from: string;
  target: string;
}

export function writeMuteRequest({ from, target }: MuteRequest, ts: number): Uint8Array<ArrayBuffer> {
  return new TextEncoder().encode(JSON.stringify({ type: "mute-request", v: 1, from, target, ts }));
}

export function parseMuteRequest(payload: Uint8Array): MuteRequest | null {
  const message = asRecord(parseJson(new TextDecoder().decode(payload)));
  if (message?.type !== "mute-request") return null;
  const { from, target } = message;
  return typeof from === "string" && typeof target === "string" ? { from, target } : null;
}
