import { isRetryableError } from "./errors";

/** What a store keeps of the load that fills it, and without which the client can't start. */
export interface StartLoad {
  loading: boolean;
  /** Epoch ms, so that the start can tell a load that hangs. */
  loadingStartedAt: number | null;
  error: string | null;
  initialized: boolean;
  /** Nothing answered. What an earlier start was told stands in, and is asked for again. */
  isOutdated: boolean;
}

export const NOT_LOADED: StartLoad = {
  loading: false,
  loadingStartedAt: null,
  error: null,
  initialized: false,
  isOutdated: false,
};

interface StartLoadOptions<Data> {
  get(): StartLoad;
  set(change: Partial<StartLoad>): void;
  load(): Promise<Data>;
  /** What an earlier start was told, if the client can do with it. */
  recall(): Data | null;
  /** Puts what has come into the store. */
  take(data: Data): void;
  errorText(error: unknown): string;
}

/** Loads once, and again when forced. A load that was overtaken by a newer one or by a reset changes nothing. */
export function createStartLoad<Data>({ get, set, load, recall, take, errorText }: StartLoadOptions<Data>) {
  let generation = 0;
  return {
    async init(force = false): Promise<void> {
      if (!force && (get().loading || get().initialized)) return;
      const own = ++generation;
      const isOvertaken = () => own !== generation;
      set({ loading: true, loadingStartedAt: Date.now(), error: null });
      try {
        const data = await load();
        if (isOvertaken()) return;
        take(data);
        set({ ...NOT_LOADED, initialized: true });
      } catch (error) {
        if (isOvertaken()) return;
        const known = isRetryableError(error) ? recall() : null;
        if (!known) {
          set({ ...NOT_LOADED, error: errorText(error) });
          throw error;
        }
        if (!get().initialized) take(known);
        set({ ...NOT_LOADED, initialized: true, isOutdated: true });
      }
    },
    forget() {
      generation++;
    },
  };
}
