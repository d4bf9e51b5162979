import { create } from "zustand";
import { failureText } from "@/shared/lib/http/failureText";
import { translate } from "@/shared/lib/i18n/translate";
import { createStartLoad, NOT_LOADED, type StartLoad } from "@/shared/lib/session/startLoad";
import type { PersonId } from "@/shared/lib/wire/ids";
import { getCurrentUser, recallCurrentUser } from "./api";
import type { CurrentUser } from "./records";

interface ViewerState extends StartLoad {
  viewer: CurrentUser | null;
  init(force?: boolean): Promise<void>;
  setAvatar(url?: string | null): void;
  setName(name: string): void;
  reset(): void;
}

/** The signed-in user. */
export const useViewerStore = create<ViewerState>()((set, get) => {
  const { init, forget } = createStartLoad({
    get,
    set,
    load: getCurrentUser,
    recall: recallCurrentUser,
    take: (viewer) => set({ viewer }),
    errorText: (error) => failureText(error, translate("Ошибка загрузки профиля")),
  });
  return {
    ...NOT_LOADED,
    viewer: null,
    init,

    setAvatar: (url) =>
      set(({ viewer }) => {
        if (!viewer) return {};
        const { avatarUrl: _, ...rest } = viewer;
        return { viewer: url ? { ...rest, avatarUrl: url } : rest };
      }),

    setName: (name) => set(({ viewer }) => (viewer ? { viewer: { ...viewer, name } } : {})),

    reset() {
      forget();
      set({ ...NOT_LOADED, viewer: null });
    },
  };
});

export const useViewerUuid = (): PersonId | null => useViewerStore((state) => state.viewer?.uuid ?? null);

/** Who is signed in isn't known yet, and nothing has gone wrong so far. */
export const useIsViewerPending = (): boolean =>
  useViewerStore(({ viewer, loading, initialized, error }) => loading || (!viewer && !initialized && !error));
