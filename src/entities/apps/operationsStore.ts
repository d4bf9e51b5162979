import { create } from "zustand";

export interface AppOperation {
  kind: "start" | "stop" | "restart" | "update" | "uninstall";
  /** "settling": the service has agreed, and the list has to show it yet. */
  phase: "request" | "settling";
  startedAt: number;
}

interface AppOperationsState {
  /** By installation. */
  ops: Readonly<Record<string, AppOperation>>;
  /** False while something else is done to this installation. */
  begin(id: string, kind: AppOperation["kind"]): boolean;
  settle(id: string): void;
  end(id: string): void;
}

/** What is being done to installations, so that nobody does two things to one. */
export const useAppOpsStore = create<AppOperationsState>()((set, get) => ({
  ops: {},

  begin(id, kind) {
    if (get().ops[id]) return false;
    set(({ ops }) => ({ ops: { ...ops, [id]: { kind, phase: "request", startedAt: Date.now() } } }));
    return true;
  },
  settle(id) {
    const { ops } = get();
    if (ops[id]) set({ ops: { ...ops, [id]: { ...ops[id], phase: "settling" } } });
  },
  end(id) {
    const { [id]: ended, ...ops } = get().ops;
    if (ended) set({ ops });
  },
}));

export const useAppOp = (id: string | null | undefined): AppOperation | null =>
  useAppOpsStore(({ ops }) => (id && ops[id]) || null);
