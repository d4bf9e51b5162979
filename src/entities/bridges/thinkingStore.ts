import { create } from "zustand";
import { registerResetStep } from "@/shared/lib/session/resetSteps";

/** Without a sign of life for so long, an app isn't believed to be still at work. */
export const THINKING_PHASE_TTL_MS = 180_000;

/** What the app behind a dialog says it is doing. */
export interface ThinkingPhase {
  text: string;
  /** Epoch ms. */
  updatedAt: number;
}

/** Dialogs are named by `outsideDialogKey`. */
interface BridgeThinkingState {
  phases: Readonly<Record<string, ThinkingPhase>>;
  /** The dialog on screen. */
  activeTopic: string | null;
  setPhase(key: string, text: string): void;
  touchPhase(key: string): void;
  clearPhase(key: string): void;
  setActiveTopic(key: string | null): void;
}

export const useBridgeThinkingStore = create<BridgeThinkingState>()((set) => ({
  phases: {},
  activeTopic: null,
  setPhase: (key, text) =>
    set(({ phases }) => ({ phases: { ...phases, [key]: { text, updatedAt: Date.now() } } })),
  touchPhase: (key) =>
    set((state) => {
      const phase = state.phases[key];
      return phase ? { phases: { ...state.phases, [key]: { ...phase, updatedAt: Date.now() } } } : state;
    }),
  clearPhase: (key) =>
    set((state) => {
      if (!(key in state.phases)) return state;
      const { [key]: _, ...phases } = state.phases;
      return { phases };
    }),
  setActiveTopic: (activeTopic) => set({ activeTopic }),
}));

export const isThinkingPhaseFresh = (phase: ThinkingPhase | undefined, now = Date.now()): boolean =>
  phase !== undefined && now - phase.updatedAt < THINKING_PHASE_TTL_MS;

registerResetStep(() => useBridgeThinkingStore.setState({ phases: {}, activeTopic: null }));
