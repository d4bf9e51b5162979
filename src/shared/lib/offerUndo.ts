import { waitForOnline } from "./platform/waitForOnline";
import { registerSignOutStep } from "./session/hooks";
import { appToast } from "./toast";

export interface Undoable {
  undoMs: number;
  undoLabel: string;
  undo(): void;
  /** Tells the service, when nobody can undo it any more. */
  commit(): Promise<unknown>;
}

/** Another way to offer it, for several things that are undone together. */
export type OfferUndo = (text: string, undoable: Undoable) => void;

/** Each makes final what could still be undone. */
const pending = new Set<() => Promise<unknown>>();

/** For what is done at once on screen: the toast says so, and lets the user take it back. */
export function offerUndo(text: string, { undoMs, undoLabel, undo, commit }: Undoable): void {
  const end = () => {
    clearTimeout(timer);
    appToast.dismiss(toast);
    return pending.delete(makeFinal);
  };
  const makeFinal = async () => {
    if (end()) await commit();
  };
  const toast = appToast.withAction("info", text, {
    duration: undoMs,
    action: { label: undoLabel, onClick: () => end() && undo() },
    showsTimeLeft: true,
  });
  const timer = setTimeout(() => void waitForOnline().then(makeFinal), undoMs);
  pending.add(makeFinal);
}

/** While the page and its session are still there. */
const commitAll = async () => {
  await Promise.all([...pending].map((makeFinal) => makeFinal()));
};
registerSignOutStep(commitAll);
if (typeof window !== "undefined") window.addEventListener("pagehide", () => void commitAll());
