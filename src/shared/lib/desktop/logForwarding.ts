import { setDiagnosticsSink } from "../diagnostics/breadcrumbs";
import { isPlainRecord } from "../wire/fields";
import { getDesktopBridge } from "./bridge";

/** Set to "1", it lets everything through: for those who look for a fault. */
const FIREHOSE_KEY = "qlo.desktop-log.firehose";
const WINDOW_EVENTS = ["focus", "blur"] as const;
const LONGEST_TEXT = 64;
const MOST_ENTRIES = 16;
/** What may hold the words of somebody, or open a door. */
const PRIVATE_KEYS = new Set([
  "payload",
  "text",
  "value",
  "body",
  "title",
  "message",
  "preview",
  "name",
  "token",
]);

let isInstalled = false;

/** Tells the desktop application's log file what happens in this page, without a word that anybody wrote. */
export function installDesktopLogForwarding(): () => void {
  if (isInstalled || !getDesktopBridge()?.log) return () => {};
  isInstalled = true;
  const hearsAll = isFirehoseOn();
  setDiagnosticsSink((category, event, data) => {
    if (hearsAll || !isNoisy(event)) sendDesktopLog(`logger:${category}`, event, redactDesktopLogData(data));
  });
  const tellWindow = ({ type }: { type: string }) =>
    sendDesktopLog("window", type, { hasFocus: document.hasFocus(), visibility: document.visibilityState });
  for (const name of WINDOW_EVENTS) window.addEventListener(name, tellWindow);
  document.addEventListener("visibilitychange", tellWindow);
  tellWindow({ type: "install" });
  return () => {
    setDiagnosticsSink(null);
    for (const name of WINDOW_EVENTS) window.removeEventListener(name, tellWindow);
    document.removeEventListener("visibilitychange", tellWindow);
    isInstalled = false;
  };
}

function sendDesktopLog(scope: string, message: string, data?: unknown): void {
  try {
    getDesktopBridge()?.log?.(scope, message, data);
  } catch {
    // The log is not worth a fault.
  }
}

/** Of objects only the names of their parts are left. */
export function redactDesktopLogData(data: unknown): Record<string, unknown> | undefined {
  if (!isPlainRecord(data)) return undefined;
  const namesOf = (value: object) => Object.keys(value).slice(0, MOST_ENTRIES);
  const redacted: Record<string, unknown> = {};
  for (const [key, value] of Object.entries(data)) {
    if (PRIVATE_KEYS.has(key) && !(key === "payload" && isPlainRecord(value))) continue;
    if (isPlainRecord(value)) redacted[`${key}Keys`] = namesOf(value);
    else if (Array.isArray(value)) {
      redacted[key] = value
        .slice(0, MOST_ENTRIES)
        .map((one) => (typeof one === "string" ? one.slice(0, LONGEST_TEXT) : typeof one));
    } else redacted[key] = typeof value === "string" ? value.slice(0, LONGEST_TEXT) : value;
  }
  return redacted;
}

/** These events come by the dozen, and say nothing about a fault. */
const isNoisy = (event: string): boolean =>
  ["presence_diff", "presence_state", "typing"].includes(event) || event.includes("_typing");

function isFirehoseOn(): boolean {
  try {
    return localStorage.getItem(FIREHOSE_KEY) === "1";
  } catch {
    return false;
  }
}
