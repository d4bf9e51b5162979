const KEY = "qlo.ws.device.v1";
let known: string | null = null;

/** Names this tab to the service; a reload keeps it. */
export function getSocketDeviceId(): string {
  if (known) return known;
  try {
    known = sessionStorage.getItem(KEY) || null;
    if (!known) {
      known = createId();
      sessionStorage.setItem(KEY, known);
    }
  } catch {
    // Without storage the id lasts as long as the page.
    known ??= createId();
  }
  return known;
}

/** Pages from plain http addresses have no `randomUUID`. */
const createId = () =>
  globalThis.crypto?.randomUUID?.() ??
  `dev-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 10)}`;
