import type { PersistStorage, StorageValue } from "zustand/middleware";
import { readLocalJson, removeLocal, writeLocalJson } from "./localStore";

/**
 * For stores that seldom change; their `merge` parses what was read. Unlike zustand's own storage this one doesn't
 * fail a change when the disk is full.
 */
export const localJsonStorage: PersistStorage<unknown> = {
  getItem: (key) => readLocalJson(key) as StorageValue<unknown> | null,
  setItem: (key, value) => void writeLocalJson(key, value),
  removeItem: removeLocal,
};
