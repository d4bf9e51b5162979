/** The clean-up of the app root; at most one. */
export function setAuthExpiredListener(_listener: (() => void | Promise<void>) | null): void {
  throw new Error("setAuthExpiredListener is not there yet");
}

/** Called right after a sign-in has stored its tokens: an older failure must not undo it. */
export function markFreshLogin(): void {
  throw new Error("markFreshLogin is not there yet");
}

/** Forgets the session and goes to the sign-in page, once for all callers. */
export async function handleAuthExpired(_source = "unknown"): Promise<void> {
  throw new Error("handleAuthExpired is not there yet");
}
