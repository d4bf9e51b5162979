import { readLocal, removeLocal, writeLocal } from "@/shared/lib/storage/localStore";

/** An invitation to a workspace that was opened and not yet accepted. It outlives the sign-in. */
const STORAGE_KEY = "pendingInviteKey";

export const isInviteKey = (text: string): boolean => /^[\da-f]{32}$/i.test(text);

export function savePendingInviteKey(key: string): void {
  if (isInviteKey(key)) writeLocal(STORAGE_KEY, key);
}

export function readPendingInviteKey(): string | null {
  const key = readLocal(STORAGE_KEY);
  return key !== null && isInviteKey(key) ? key : null;
}

export const clearPendingInviteKey = () => removeLocal(STORAGE_KEY);
