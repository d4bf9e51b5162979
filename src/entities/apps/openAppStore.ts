import { create } from "zustand";
import { registerResetStep } from "@/shared/lib/session/resetSteps";

/** An app that is open beside the workspace. */
export interface AppView {
  /** The workspace that it is open for, whichever is active by now. */
  teamId: string;
  /** Of its installation. */
  appId: string;
  title: string;
  url: string;
  /** An app and its settings have frames of their own. */
  view: "app" | "settings";
  /** The other view of the same app was shown after it. */
  isBehind?: boolean;
}

interface OpenAppState {
  /** The one that is shown. */
  target: AppView | null;
  /** The shown app fills the whole work area. */
  isExpanded: boolean;
  /** These frames stay, so that nothing typed there is lost. In the order in which they were opened. */
  live: readonly AppView[];
  /** The apps as they were shown, the latest last. */
  shown: readonly string[];
  open(view: AppView): void;
  /** Shows what is alive of an app as it was left, its last view if none is named. False when its address is needed. */
  resume(appId: string, view?: AppView["view"]): boolean;
  /** With its settings; without an id the one that is shown. */
  close(appId?: string): void;
  /** The app under them is shown again, if it is alive. */
  closeSettings(appId: string): void;
  minimize(): void;
  toggleExpanded(): void;
}

const MAX_LIVE_APPS = 3;

const CLOSED = { target: null, isExpanded: false, live: [], shown: [] };

export const useOpenAppStore = create<OpenAppState>()((set, get) => ({
  ...CLOSED,

  open: (view) =>
    set(({ target, isExpanded, live, shown }) => {
      const isOpened = (old: AppView) => old.appId === view.appId && old.view === view.view;
      const next = (live.some(isOpened) ? live : [...live, view]).map((old) =>
        isOpened(old) ? view : old.appId === view.appId ? { ...old, isBehind: true } : old,
      );
      const isOther = (id: string) => id !== view.appId && live.some(({ appId }) => appId === id);
      const apps = [...shown.filter(isOther), view.appId].slice(-MAX_LIVE_APPS);
      return {
        target: view,
        isExpanded: isExpanded && target?.appId === view.appId,
        live: next.filter(({ appId }) => apps.includes(appId)),
        shown: apps,
      };
    }),

  resume(appId, view) {
    const left = get().live.find(
      (live) => live.appId === appId && (view ? live.view === view : !live.isBehind),
    );
    if (left) get().open({ ...left, isBehind: false });
    return left !== undefined;
  },

  close: (appId) =>
    set((state) => {
      const { target, isExpanded, live } = state;
      const closed = appId ?? target?.appId;
      if (!closed) return state;
      const isShown = closed === target?.appId;
      return {
        target: isShown ? null : target,
        isExpanded: isExpanded && !isShown,
        live: live.filter((view) => view.appId !== closed),
      };
    }),

  closeSettings(appId) {
    const { target, resume, close } = get();
    const isShown = target?.appId === appId && target.view === "settings";
    if (isShown && !resume(appId, "app")) close(appId);
    set(({ live }) => ({ live: live.filter((view) => view.appId !== appId || view.view !== "settings") }));
  },

  minimize: () => set({ target: null, isExpanded: false }),
  toggleExpanded: () => set(({ isExpanded }) => ({ isExpanded: !isExpanded })),
}));

registerResetStep(() => useOpenAppStore.setState(CLOSED));
