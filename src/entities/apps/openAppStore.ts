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
  view: "app" | "settings";
}

interface OpenAppState {
  /** The one that is shown. */
  target: AppView | null;
  /** The shown app fills the whole work area. */
  isExpanded: boolean;
  /** The frames of these apps stay, so that nothing typed there is lost. In the order in which they were opened. */
  live: readonly AppView[];
  open(view: AppView): void;
  /** Shows an app that is alive as it was left. False when it isn't: then its address is needed. */
  resume(appId: string): boolean;
  /** Without an id the one that is shown. */
  close(appId?: string): void;
  minimize(): void;
  toggleExpanded(): void;
}

const MAX_LIVE = 3;

const CLOSED = { target: null, isExpanded: false, live: [] };

export const useOpenAppStore = create<OpenAppState>()((set, get) => ({
  ...CLOSED,

  open: (view) =>
    set(({ target, isExpanded, live }) => {
      const isOpened = ({ appId }: AppView) => appId === view.appId;
      const next = live.some(isOpened) ? live.map((old) => (isOpened(old) ? view : old)) : [...live, view];
      return {
        target: view,
        isExpanded: isExpanded && target?.appId === view.appId,
        live: next.slice(-MAX_LIVE),
      };
    }),

  resume(appId) {
    const view = get().live.find((view) => view.appId === appId);
    if (view) get().open(view);
    return view !== undefined;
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

  minimize: () => set({ target: null, isExpanded: false }),
  toggleExpanded: () => set(({ isExpanded }) => ({ isExpanded: !isExpanded })),
}));

registerResetStep(() => useOpenAppStore.setState(CLOSED));
