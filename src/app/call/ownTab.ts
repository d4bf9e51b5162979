import { isEmbeddedInFrame } from "@/app/start/isEmbeddedInFrame";

const COPIED_KEYS = ["qlo.ws.device.v1", "qlo.ws.delivery.v1", "qlo.large-uploads.tab"];

/**
 * A window that a page has opened begins with a copy of what that page's tab keeps, and would pass for it. A frame has
 * no copy, it shares them with its tab.
 */
for (const key of isEmbeddedInFrame() ? [] : COPIED_KEYS) {
  try {
    sessionStorage.removeItem(key);
  } catch {
    // Then nothing was copied either.
  }
}
