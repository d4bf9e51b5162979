import { readLocalJson, removeLocal, writeLocalJson } from "../storage/localStore";
import { number, record, text } from "../wire/record";

const KEY = "qlo.call-opening.v1";
const LIFE_MS = 60_000;

const parseOpening = record({ url: text("url"), at: number("at") });

/**
 * The call's window enters a call without a question only when it finds its own address here. Strangers can lead a window
 * or a frame to any address, and look like a page of the client while they do; only its real pages can write this.
 */
export const noteCallOpening = (url: string) => writeLocalJson(KEY, { url, at: Date.now() });

/** Counts once. */
export function takeCallOpening(url: string): boolean {
  const opening = parseOpening(readLocalJson(KEY));
  if (opening?.url !== url) return false;
  removeLocal(KEY);
  return Date.now() - opening.at <= LIFE_MS;
}
