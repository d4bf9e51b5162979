import { create } from "zustand";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import { readLocalJson, writeLocalJson } from "@/shared/lib/storage/localStore";
import { parseList } from "@/shared/lib/wire/fields";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import type { Installation } from "./records";

type Ids = ReadonlySet<string>;

interface NewAppsState {
  account: string | null;
  /** Null while this browser has never shown the account's apps. */
  seen: Ids | null;
  /** Those that are installed now. */
  known: Ids;
  unseen: Ids;
}

const NONE: Ids = new Set();
const CLEAR: NewAppsState = { account: null, seen: null, known: NONE, unseen: NONE };

const storageKey = (account: string) => `qlo.newAppsSeen.v1.${account}`;

function readSeen(account: string): Ids | null {
  const stored = readLocalJson(storageKey(account));
  return Array.isArray(stored) ? new Set(parseList(stored, normalizeWireId)) : null;
}

/** Apps that came from elsewhere count as new until the user has seen them. */
export const useNewAppsSeenStore = create<NewAppsState>()(() => CLEAR);

const { getState: read, setState: change } = useNewAppsSeenStore;

function see(ids: Ids): void {
  const { account, seen, known, unseen } = read();
  if (!account) return;
  // Another tab may have shown others meanwhile.
  const all = new Set([...(readSeen(account) ?? []), ...(seen ?? []), ...ids]);
  writeLocalJson(storageKey(account), [...all]);
  change({ seen: all, known, unseen: new Set([...unseen].filter((id) => !all.has(id))) });
}

export function bindNewApps(user: string | null): void {
  const account = normalizeWireId(user);
  if (account !== read().account) change({ ...CLEAR, account, seen: account ? readSeen(account) : null });
}

/** The first list on a fresh browser marks nothing as new, so that one has to be whole. */
export function observeApps(installations: readonly Installation[], { isPartial = false } = {}): void {
  const { account, seen } = read();
  if (!account || (!seen && isPartial)) return;
  const known = new Set(installations.map(({ id }) => id));
  change({ known, unseen: seen ? new Set([...known].filter((id) => !seen.has(id))) : NONE });
  if (!seen) see(known);
}

export function markAppSeen(id: string): void {
  const { seen } = read();
  // The list may not show it yet, when it has just been launched.
  if (seen && !seen.has(id)) see(new Set([id]));
}

export function markAllAppsSeen(): void {
  const { seen, unseen, known } = read();
  if (!seen || unseen.size > 0) see(known);
}

export const useNewAppsCount = () => useNewAppsSeenStore(({ unseen }) => unseen.size);
export const useIsNewApp = (id: string) => useNewAppsSeenStore(({ unseen }) => unseen.has(id));

registerResetStep(() => bindNewApps(null));
