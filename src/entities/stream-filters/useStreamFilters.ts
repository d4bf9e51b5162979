/*
 * Holds the filters of a stream in one shared place, so that all components showing it agree, and
 * keeps them in local storage. The hook reads the scope for its key, which is loaded from storage
 * on first use. An action replaces the scope's filters, stores them and then calls the listeners,
 * which makes React read the new state.
 */
import { useCallback, useMemo, useSyncExternalStore } from "react";
import { readLocal, removeLocal, writeLocalJson } from "@/shared/lib/storage/localStore";
import { asFilledText, asRecord } from "@/shared/lib/wire/fields";
import { parseJson } from "@/shared/lib/wire/parseJson";
import {
  FILTERS_VERSION,
  type NewFilterCondition,
  newFilterConditionId,
  readStoredFilters,
  type StreamFilterCondition,
  type StreamFilters,
} from "./records";

export interface StreamFiltersApi {
  filters: StreamFilters;
  setEnabled(enabled: boolean): void;
  addCondition(condition: NewFilterCondition): void;
  removeCondition(id: string): void;
  /** Filters by them at once. */
  replaceConditions(conditions: StreamFilterCondition[]): void;
  reset(): void;
}

/**
 * The filters are replaced as a whole and never changed in place: useSyncExternalStore notices a
 * change by comparing references.
 */
interface Scope {
  filters: StreamFilters;
  listeners: Set<() => void>;
}

/** Those that are on the screen. Whoever shows others reads what is stored, perhaps by another tab. */
const scopes = new Map<string, Scope>();

/**
 * Creates the scope on the first call and returns the same one afterwards. Reading storage on each
 * call would give a new object every time, and React would keep rendering.
 */
function scopeOf(key: string): Scope {
  const known = scopes.get(key);
  if (known) return known;
  const scope = { filters: loadFilters(key), listeners: new Set<() => void>() };
  scopes.set(key, scope);
  return scope;
}

const storageKey = (key: string) => `stream-filters:${key}`;
/** Earlier versions noted here that the panel was left open. */
const openKey = (key: string) => `filters-open:${key}`;

function loadFilters(key: string): StreamFilters {
  const text = key && readLocal(storageKey(key));
  const stored = asRecord(parseJson(text));
  if (text && !stored) console.warn("Не удалось прочитать фильтры стрима");
  const filters = readStoredFilters(stored, key !== "" && readLocal(openKey(key)) === "1");
  // Filters of another version are written back at once in the present form, so the conversion
  // isn't repeated on each load.
  if (stored && stored.v !== FILTERS_VERSION) storeFilters(key, filters);
  return filters;
}

function storeFilters(key: string, filters: StreamFilters): void {
  if (!key) return;
  // The old note about the open panel goes only after a successful write, because by then the
  // filters contain that state themselves. If the write fails, the note is still there for the
  // next load.
  if (writeLocalJson(storageKey(key), { v: FILTERS_VERSION, ...filters })) removeLocal(openKey(key));
  else console.warn("Не удалось сохранить фильтры стрима");
}

/** What narrows the chats of a stream, one state for all who show it. Without a place it isn't stored. */
export function useStreamFilters(teamId?: string | null, scope?: string | null): StreamFiltersApi {
  // With either part missing the key is empty. Such filters live in memory alone, and all callers
  // without a place share them.
  const key = teamId && scope ? `${teamId}:${scope}` : "";
  const subscribe = useCallback(
    (listener: () => void) => {
      const { listeners } = scopeOf(key);
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
        // Once the last listener has left, the scope is forgotten, and the next one to show this
        // stream loads it from storage.
        if (listeners.size === 0) scopes.delete(key);
      };
    },
    [key],
  );
  const filters = useSyncExternalStore(subscribe, () => scopeOf(key).filters);
  return useMemo(() => ({ filters, ...filterActions(key) }), [filters, key]);
}

function filterActions(key: string): Omit<StreamFiltersApi, "filters"> {
  const change = (patch: (filters: StreamFilters) => Partial<StreamFilters>) => {
    const scope = scopeOf(key);
    // A patch names only what changes, so an action on conditions leaves the panel's state alone.
    scope.filters = { ...scope.filters, ...patch(scope.filters) };
    storeFilters(key, scope.filters);
    // Goes over a copy, since a listener may subscribe or unsubscribe others while the loop runs.
    for (const listener of [...scope.listeners]) listener();
  };
  return {
    setEnabled: (enabled) => change(() => ({ enabled })),
    // Adding doesn't switch the filters on; enabled stays as it was.
    addCondition: (condition) =>
      change(({ conditions }) => ({
        conditions: [
          ...conditions,
          { ...condition, values: filledTexts(condition.values), id: newFilterConditionId() },
        ],
      })),
    removeCondition: (id) =>
      change(({ conditions }) => ({ conditions: conditions.filter((condition) => condition.id !== id) })),
    // An empty list switches the filters off as well, so they are never on with nothing to filter
    // by after this call.
    replaceConditions: (conditions) => change(() => ({ conditions, enabled: conditions.length > 0 })),
    reset: () => change(() => ({ conditions: [], enabled: false })),
  };
}

const filledTexts = (values: readonly string[]) => values.flatMap((value) => asFilledText(value) ?? []);
