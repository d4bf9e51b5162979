/*
 * Records what happens to the session in two separate ways. Journal entries go to the page's
 * diagnostics first and are then added to a bounded list in local storage, which is read back and
 * filtered on each append. Debug lines go to the console only, and only while a switch in local
 * storage is on, which is looked up at each call. The list and the switch are shared by the tabs
 * of one origin, while the tab's id tells their debug lines apart.
 */
import { readAccessToken } from "../storage/accessToken";
import { readLocal, readLocalJson, removeLocal, writeLocal, writeLocalJson } from "../storage/localStore";
import { readTab, writeTab } from "../storage/tabStore";
import { asList, isPlainRecord } from "../wire/fields";
import { diagnosticsLog } from "./breadcrumbs";

/**
 * Sign-in problems show up days later and in several tabs at once. The journal keeps what happened to the session
 * across reloads; the debug log tells it live, in the console, once somebody has switched it on. Neither holds more
 * of a token than its first characters.
 */
export interface AuthJournalEntry {
  /** Local time with its offset. */
  at: string;
  event: string;
  data?: unknown;
}

const JOURNAL_KEY = "qlo.auth-journal.v1";
const JOURNAL_LENGTH = 100;

export function appendAuthJournal(event: string, data?: unknown): void {
  diagnosticsLog.auth(event, data);
  const entry: AuthJournalEntry = { at: localTime(new Date()), event };
  if (data !== undefined) entry.data = data;
  // The newest entries stay: with 100 stored, the next one pushes out the first.
  writeLocalJson(JOURNAL_KEY, [...readAuthJournal(), entry].slice(-JOURNAL_LENGTH));
}

export function readAuthJournal(): AuthJournalEntry[] {
  return asList(readLocalJson(JOURNAL_KEY)).filter(isJournalEntry);
}

/**
 * Only the time and the event are checked, so readers must still treat the data as unknown.
 */
const isJournalEntry = (value: unknown): value is AuthJournalEntry =>
  isPlainRecord(value) && typeof value.at === "string" && typeof value.event === "string";

const SWITCH_KEY = "__auth_debug";
const TAB_KEY = "__auth_debug_tab_id";

export function authDebugLog(event: string, data: Record<string, unknown> = {}): void {
  if (typeof window === "undefined" || !isDebugOn()) return;
  console.info("[auth-debug]", event, {
    at: new Date().toISOString(),
    t: Math.round(performance.now()),
    ...tabAndPath(),
    visible: document.visibilityState,
    online: navigator.onLine,
    accessFp: accessFingerprint(),
    ...data,
  });
}

declare global {
  interface Window {
    __authDebug?: {
      enable(): void;
      disable(): void;
      status(): { enabled: boolean; tabId: string; path: string };
      log: typeof authDebugLog;
    };
  }
}

/** The switch, for the browser's console. */
export function installAuthDebugConsole(): void {
  // A second call keeps the object that is already there.
  window.__authDebug ??= {
    enable() {
      writeLocal(SWITCH_KEY, "1");
      console.info("[auth-debug] enabled", tabAndPath());
    },
    disable() {
      removeLocal(SWITCH_KEY);
      console.info("[auth-debug] disabled", tabAndPath());
    },
    status: () => ({ enabled: isDebugOn(), ...tabAndPath() }),
    log: authDebugLog,
  };
}

/**
 * Gives the type where there is no usable name: a thrown string gives "string", null gives
 * "object".
 */
export function errorName(error: unknown): string {
  const name = typeof error === "object" && error !== null && "name" in error ? error.name : undefined;
  return typeof name === "string" && name ? name : typeof error;
}

const isDebugOn = () => readLocal(SWITCH_KEY) === "1";

const tabAndPath = () => ({ tabId: debugTabId(), path: location.pathname + location.search });

function debugTabId(): string {
  // Skips the leading "0." of the random number and fills short ones up to six characters. If the
  // id can't be stored, a new one would be drawn at each call, so "unknown" is told instead.
  const id = readTab(TAB_KEY) || Math.random().toString(36).slice(2, 8).padEnd(6, "0");
  return writeTab(TAB_KEY, id) ? id : "unknown";
}

const accessFingerprint = () => readAccessToken()?.slice(0, 8) ?? "none";

function localTime(date: Date): string {
  const offset = -date.getTimezoneOffset();
  // The clock is moved by the offset so that the UTC format prints local time, and the final Z is
  // cut off. At 330 minutes ahead of UTC the ending becomes +05:30.
  const shifted = new Date(date.getTime() + offset * 60_000).toISOString().slice(0, -1);
  const two = (value: number) => String(Math.floor(value)).padStart(2, "0");
  return `${shifted}${offset < 0 ? "-" : "+"}${two(Math.abs(offset) / 60)}:${two(Math.abs(offset) % 60)}`;
}
