import { create } from "zustand";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import { onLocalChangedElsewhere, readLocalJson, writeLocalJson } from "@/shared/lib/storage/localStore";
import { parseList } from "@/shared/lib/wire/fields";
import { type RecentSurface, type RecentSurfaceEntry, readRecentSurfaceEntry } from "./surfaces";

const MAX_SURFACES = 20;

interface RecentSurfacesState {
  /** Whose places these are; null while nobody is signed in. */
  account: string | null;
  /** Newest first. */
  list: readonly RecentSurfaceEntry[];
  bind(account: string | null): void;
  /** Keeps the title that is known when none is given. */
  record(surface: RecentSurface, title: string | null): void;
  rename(key: string, title: string): void;
  remove(key: string): void;
  clear(): void;
}

const storageKey = (account: string) => `qlo.recentSurfaces.v1.${account}`;

function readStored(account: string | null): RecentSurfaceEntry[] {
  const byKey = new Map<string, RecentSurfaceEntry>();
  for (const entry of parseList(account && readLocalJson(storageKey(account)), readRecentSurfaceEntry)) {
    if (!byKey.has(entry.key)) byKey.set(entry.key, entry);
  }
  return [...byKey.values()].slice(0, MAX_SURFACES);
}

let stopFollowing = () => {};

/** The places that somebody opened last, in this browser. */
export const useRecentSurfacesStore = create<RecentSurfacesState>()((set, get) => {
  const change = (list: readonly RecentSurfaceEntry[]) => {
    const { account } = get();
    if (account) writeLocalJson(storageKey(account), list);
    set({ list });
  };
  return {
    account: null,
    list: [],

    bind(user) {
      const account = user?.toLowerCase() ?? null;
      if (account === get().account) return;
      stopFollowing();
      const read = () => set({ account, list: readStored(account) });
      read();
      stopFollowing = account ? onLocalChangedElsewhere(storageKey(account), read) : () => {};
    },
    record(surface, title) {
      const { account, list } = get();
      if (!account) return;
      const known = list.find(({ key }) => key === surface.key);
      const others = list.filter((entry) => entry !== known);
      const entry = { ...surface, title: title ?? known?.title ?? null, openedAt: Date.now() };
      change([entry, ...others].slice(0, MAX_SURFACES));
    },
    rename(key, title) {
      const { list } = get();
      const isNews = list.some((entry) => entry.key === key && entry.title !== title);
      if (isNews) change(list.map((entry) => (entry.key === key ? { ...entry, title } : entry)));
    },
    remove(key) {
      const { list } = get();
      if (list.some((entry) => entry.key === key)) change(list.filter((entry) => entry.key !== key));
    },
    clear: () => change([]),
  };
});

registerResetStep(() => useRecentSurfacesStore.getState().bind(null));
