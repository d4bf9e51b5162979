import { readTabName } from "../storage/tabStore";

const KEY = "qlo.ws.device.v1";
let known: string | null = null;

/** Names this tab to the service; a reload keeps it. Without storage it lasts as long as the page. */
export function getSocketDeviceId(): string {
  known ??= readTabName(KEY, createId);
  return known;
}

/** Pages from plain http addresses have no `randomUUID`. */
const createId = () =>
  globalThis.crypto?.randomUUID?.() ??
  `dev-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 10)}`;
