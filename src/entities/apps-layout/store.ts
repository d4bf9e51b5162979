import { create } from "zustand";
import { diagnosticsLog } from "@/shared/lib/diagnostics/breadcrumbs";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import {
  readLocal,
  readLocalJson,
  removeLocal,
  writeLocal,
  writeLocalJson,
} from "@/shared/lib/storage/localStore";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import {
  type AppsLayoutEnvelope,
  classifyLayoutFailure,
  fetchAppsLayout,
  parseVersion,
  writeAppsLayout,
} from "./api";
import { type AppsLayout, parseAppsLayout } from "./model";

interface AppsLayoutState {
  /** Whose layout it is: it belongs to the person, not to the workspace. */
  account: string | null;
  layout: AppsLayout | null;
  /**
   * "off": nobody has asked the service yet. "loading": changes wait for its layout. "server": they are sent on top of
   * `version`. "local": it keeps no layouts, so they stay in this browser.
   */
  remote: "off" | "loading" | "server" | "local";
  /** Of the service's layout on which the shown one is based. */
  version: number | null;
}

export type LayoutChange = (layout: AppsLayout) => AppsLayout;

interface PendingChange {
  change: LayoutChange;
  /** False for a whole layout from this browser: one from another device wins over it. */
  isReplayable: boolean;
}

const RETRY_MS = 15_000;

/** What is under way with the service for one account. */
const newSync = () => ({
  teamId: null as string | null,
  outbox: [] as PendingChange[],
  isWriting: false,
  isReading: false,
  isReadWanted: false,
  hasReplayed: false,
  /** The newest one that came while a write was under way. */
  latest: null as AppsLayoutEnvelope | null,
  /** The service didn't take it: it isn't sent again. */
  rejected: null as AppsLayout | null,
  retryTimer: undefined as ReturnType<typeof setTimeout> | undefined,
});
/** An answer that comes after another account took over finds another one here, and is dropped. */
let sync = newSync();

const NOBODY: AppsLayoutState = { account: null, layout: null, remote: "off", version: null };

export const useAppsLayoutStore = create<AppsLayoutState>()(() => NOBODY);
const { getState: read, setState: set } = useAppsLayoutStore;

const log = (event: string, data: object) => diagnosticsLog.cache(`appsLayout.${event}`, data);

// --- what this browser keeps ---

const layoutKey = (account: string) => `qlo.appsLayout.v1.${account}`;
/** The version on top of which the stored layout has changes that the service lacks. */
const unsyncedKey = (account: string) => `qlo.appsLayout.unsynced.v1.${account}`;

const readStored = (account: string | null) =>
  account ? parseAppsLayout(readLocalJson(layoutKey(account))) : null;

function store(layout: AppsLayout | null): void {
  const { account } = read();
  if (account && layout) writeLocalJson(layoutKey(account), layout);
}

function markUnsynced(version: number | null): void {
  const { account } = read();
  if (!account) return;
  if (version === null) removeLocal(unsyncedKey(account));
  else writeLocal(unsyncedKey(account), String(version));
}

function unsyncedVersion(): number | null {
  const { account } = read();
  const stored = account && readLocal(unsyncedKey(account));
  return stored ? parseVersion(Number(stored)) : null;
}

function followOtherTabs({ key }: StorageEvent): void {
  const { account, remote } = read();
  // Otherwise the service tells of their changes.
  if (!account || remote === "server" || (key !== null && key !== layoutKey(account))) return;
  set({ layout: readStored(account) });
}

let isFollowing = false;

export function bindAppsLayout(user: string | null): void {
  const account = normalizeWireId(user);
  if (account === read().account) return;
  clearTimeout(sync.retryTimer);
  sync = newSync();
  set({ ...NOBODY, account, layout: readStored(account) });
  if (isFollowing) return;
  window.addEventListener("storage", followOtherTabs);
  isFollowing = true;
}

registerResetStep(() => bindAppsLayout(null));

// --- changes ---

/** Shown at once. Another device may have been first: then the same change is made to its layout. */
export function changeAppsLayout(change: LayoutChange): void {
  const { layout: old, remote, version } = read();
  const layout = change(old ?? []);
  if (layout === old) return;
  store(layout);
  set({ layout });
  if (remote !== "loading" && remote !== "server") return;
  sync.outbox.push({ change, isReplayable: true });
  markUnsynced(remote === "server" ? version : null);
  void write();
}

async function write(): Promise<void> {
  const own = sync;
  const { layout, remote, version } = read();
  const { teamId, outbox } = own;
  if (own.isWriting || !outbox.length || !teamId || remote !== "server" || version === null) return;
  own.isWriting = true;
  const { length: sent } = outbox;
  try {
    const answer = await writeAppsLayout(teamId, { layout, version });
    if (own === sync) written(answer, sent);
  } catch (error) {
    if (own === sync) writeFailed(error);
  }
}

function written(answer: AppsLayoutEnvelope, sent: number): void {
  const { latest } = sync;
  Object.assign(sync, { isWriting: false, hasReplayed: false, latest: null });
  sync.outbox.splice(0, sent);
  if (sync.outbox.length === 0) {
    adopt(answer);
    if (latest && latest.version > answer.version) receive(latest);
    return;
  }
  set({ version: answer.version });
  markUnsynced(answer.version);
  void write();
}

function writeFailed(error: unknown): void {
  sync.isWriting = false;
  const failure = classifyLayoutFailure(error);
  switch (failure.is) {
    case "conflict":
      sync.latest = null;
      settleConflict(failure.current);
      break;
    case "unsupported":
      stayLocal("write");
      break;
    case "invalid":
      log("rejected", { reason: failure.reason });
      Object.assign(sync, { rejected: read().layout, outbox: [] });
      markUnsynced(null);
      set({ version: null, remote: "loading" });
      void readAppsLayout();
      break;
    case "transient":
      log("write.failed", { message: String(error) });
      sync.retryTimer ??= setTimeout(() => {
        sync.retryTimer = undefined;
        void write();
      }, RETRY_MS);
  }
}

function settleConflict(current: AppsLayoutEnvelope | null): void {
  if (!current) {
    void readAppsLayout();
    return;
  }
  const { version } = current;
  if (sync.hasReplayed) {
    log("conflict.adopt", { version });
    adopt(current);
    return;
  }
  log("conflict.replay", { version, actions: sync.outbox.length });
  replay(current);
  sync.hasReplayed = sync.outbox.length > 0;
  void write();
}

/** The service keeps no layouts, or none for this viewer. */
function stayLocal(reason: "read" | "write"): void {
  log("local", { reason });
  sync.outbox = [];
  markUnsynced(null);
  set({ remote: "local", version: null });
}

// --- news from the service ---

/** At the start, after a broken line, and when an event didn't tell enough. */
export async function readAppsLayout(teamId?: string): Promise<void> {
  const own = sync;
  if (teamId) own.teamId = teamId;
  if (!own.teamId || !read().account) return;
  if (own.isReading) {
    own.isReadWanted = true;
    return;
  }
  own.isReading = true;
  if (read().remote === "off") set({ remote: "loading" });
  try {
    const envelope = await fetchAppsLayout(own.teamId);
    if (own === sync) receive(envelope);
  } catch (error) {
    if (own !== sync) return;
    if (classifyLayoutFailure(error).is === "unsupported") stayLocal("read");
    else {
      log("read.failed", { message: String(error) });
      own.retryTimer ??= setTimeout(() => {
        own.retryTimer = undefined;
        void readAppsLayout();
      }, RETRY_MS);
    }
  }
  own.isReading = false;
  if (own !== sync || !own.isReadWanted) return;
  own.isReadWanted = false;
  void readAppsLayout();
}

/** An event has brought it. */
export function applyRemoteAppsLayout(envelope: AppsLayoutEnvelope): void {
  const { account, remote } = read();
  if (account && remote !== "off") receive(envelope);
}

function receive(envelope: AppsLayoutEnvelope): void {
  if (sync.isWriting) {
    if (!sync.latest || envelope.version > sync.latest.version) sync.latest = envelope;
    return;
  }
  const { layout: shown, remote, version: last } = read();
  const known = remote === "server" ? last : null;
  const { layout, version } = envelope;
  set({ remote: "server" });
  if (sync.outbox.length > 0) {
    if (!layout || version === known) set({ version });
    else replay(envelope);
    void write();
  } else if (!layout) {
    set({ version });
    if (shown && shown !== sync.rejected) upload(shown, version);
  } else if (known === null && shown && unsyncedVersion() === version) {
    upload(shown, version);
  } else if (known === null || version > known) {
    adopt(envelope);
  }
}

/** What was arranged here before the service could be told. */
function upload(layout: AppsLayout, version: number): void {
  set({ version });
  sync.outbox = [{ change: () => layout, isReplayable: false }];
  markUnsynced(version);
  void write();
}

function adopt({ layout, version }: AppsLayoutEnvelope): void {
  store(layout);
  markUnsynced(null);
  Object.assign(sync, { outbox: [], hasReplayed: false });
  set({ layout, version, remote: "server" });
}

function replay(envelope: AppsLayoutEnvelope): void {
  const outbox = sync.outbox.filter(({ isReplayable }) => isReplayable);
  if (outbox.length === 0) {
    adopt(envelope);
    return;
  }
  const { version } = envelope;
  const layout = outbox.reduce((layout, { change }) => change(layout), envelope.layout ?? []);
  sync.outbox = outbox;
  store(layout);
  markUnsynced(version);
  set({ layout, version, remote: "server" });
}
