import { create } from "zustand";
import { translate } from "@/shared/lib/i18n/translate";
import { getCurrentUser } from "./api";
import type { CurrentUser } from "./records";

interface ViewerState {
  viewer: CurrentUser | null;
  loading: boolean;
  /** Epoch ms, so that the start can tell a load that hangs. */
  loadingStartedAt: number | null;
  error: string | null;
  initialized: boolean;
  init(force?: boolean): Promise<void>;
  setAvatar(url?: string | null): void;
  setName(name: string): void;
  reset(): void;
}

const EMPTY = { viewer: null, loading: false, loadingStartedAt: null, error: null, initialized: false };

/** A load that was overtaken by a newer one or by a reset changes nothing. */
let generation = 0;

/** The signed-in user. */
export const useViewerStore = create<ViewerState>()((set, get) => ({
  ...EMPTY,

  async init(force = false) {
    if (!force && (get().loading || get().initialized)) return;
    const own = ++generation;
    set({ loading: true, loadingStartedAt: Date.now(), error: null });
    try {
      const viewer = await getCurrentUser();
      if (own === generation) set({ viewer, initialized: true });
    } catch (error) {
      if (own !== generation) return;
      const message = error instanceof Error ? error.message : translate("Ошибка загрузки профиля");
      set({ error: message, initialized: false });
      throw error;
    } finally {
      if (own === generation) set({ loading: false, loadingStartedAt: null });
    }
  },

  setAvatar: (url) =>
    set(({ viewer }) => {
      if (!viewer) return {};
      const { avatarUrl: _, ...rest } = viewer;
      return { viewer: url ? { ...rest, avatarUrl: url } : rest };
    }),

  setName: (name) => set(({ viewer }) => (viewer ? { viewer: { ...viewer, name } } : {})),

  reset() {
    generation++;
    set(EMPTY);
  },
}));

export const useViewerUuid = (): string | null => useViewerStore((state) => state.viewer?.id ?? null);

/** It is not known yet who is signed in, and nothing has gone wrong so far. */
export const useIsViewerPending = (): boolean =>
  useViewerStore(({ viewer, loading, initialized, error }) => loading || (!viewer && !initialized && !error));
