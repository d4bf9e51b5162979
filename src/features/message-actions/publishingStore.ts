import { create } from "zustand";

/** The messages that are on their way to outside channels. */
const usePublishing = create<ReadonlySet<string>>()(() => new Set());

export const useIsPublishing = (messageId: string): boolean => usePublishing((ids) => ids.has(messageId));

export function markPublishing(messageId: string): void {
  usePublishing.setState((ids) => new Set(ids).add(messageId), true);
}

export function clearPublishing(messageId: string): void {
  usePublishing.setState((ids) => new Set([...ids].filter((id) => id !== messageId)), true);
}
