import { create } from "zustand";
import { translate } from "@/shared/lib/i18n/translate";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import { readTab, removeTab, writeTab } from "@/shared/lib/storage/tabStore";
import { asRecord } from "@/shared/lib/wire/fields";
import { parseJson } from "@/shared/lib/wire/parseJson";
import { number, type Parsed, record, text, whole } from "@/shared/lib/wire/record";

/** Without a sign of life for so long, an app isn't believed to be still at work. */
const THINKING_PHASE_TTL_MS = 180_000;

const STORAGE_KEY = "qlo:bridge-phases";
const EARLIER_PHASES = 2;

/** What the app behind a dialog says it is doing. */
export type ThinkingPhase = Parsed<typeof parsePhase>;
const parsePhase = record({
  text: text("text"),
  /** What it has done for this answer, as far as this page has heard. */
  earlier: whole((): string[] => []),
  /** Epoch ms. */
  updatedAt: number("updatedAt"),
});

export const isThinkingPhaseFresh = (phase: ThinkingPhase | undefined, now = Date.now()): boolean =>
  phase !== undefined && now - phase.updatedAt < THINKING_PHASE_TTL_MS;

/** For an app that doesn't say what it is doing. */
export const unnamedPhase = () => translate("Думаю…");

/** Dialogs are named by `outsideDialogKey`. */
interface BridgeThinkingState {
  phases: Readonly<Record<string, ThinkingPhase>>;
  /** The dialog on screen. */
  activeDialog: string | null;
  setPhase(key: string, text: string | null): void;
  clearPhase(key: string): void;
  setActiveDialog(key: string | null): void;
}

export const useBridgeThinkingStore = create<BridgeThinkingState>()((set) => ({
  phases: readStoredPhases(),
  activeDialog: null,
  setPhase: (key, named) =>
    set(({ phases }) => {
      const text = named ?? unnamedPhase();
      const known = phases[key];
      const isStep = known && isThinkingPhaseFresh(known) && known.text !== unnamedPhase();
      const isNext = isStep && known.text !== text;
      const earlier = isNext ? [...known.earlier, known.text].slice(-EARLIER_PHASES) : (known?.earlier ?? []);
      return { phases: { ...phases, [key]: { text, earlier, updatedAt: Date.now() } } };
    }),
  clearPhase: (key) =>
    set((state) => {
      if (!(key in state.phases)) return state;
      const { [key]: _, ...phases } = state.phases;
      return { phases };
    }),
  setActiveDialog: (activeDialog) => set({ activeDialog }),
}));

/** An app goes on while the page is loaded anew. */
function readStoredPhases(): Record<string, ThinkingPhase> {
  const stored = Object.entries(asRecord(parseJson(readTab(STORAGE_KEY))) ?? {});
  return Object.fromEntries(
    stored.flatMap(([key, value]) => {
      const phase = parsePhase(value);
      return phase && isThinkingPhaseFresh(phase) ? [[key, phase]] : [];
    }),
  );
}
useBridgeThinkingStore.subscribe(({ phases }, before) => {
  if (phases !== before.phases) writeTab(STORAGE_KEY, JSON.stringify(phases));
});

registerResetStep(() => {
  useBridgeThinkingStore.setState({ phases: {}, activeDialog: null });
  removeTab(STORAGE_KEY);
});
