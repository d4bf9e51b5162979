export type TokenSyncMessage =
  | { type: "TOKENS_REFRESHED"; teamIds: string[] }
  | { type: "SIGN_OUT"; at: number }
  | { type: "SIGN_IN" }
  | { type: "JURISDICTION_SWITCHED" };

/** Hears what other tabs do with the session. */
export function subscribeTokenSync(_handler: (message: TokenSyncMessage) => void): () => void {
  throw new Error("subscribeTokenSync is not there yet");
}

export function broadcastTokensRefreshed(_teamIds: string[]): void {
  throw new Error("broadcastTokensRefreshed is not there yet");
}

export function broadcastSignOut(): void {
  throw new Error("broadcastSignOut is not there yet");
}

export function broadcastSignIn(): void {
  throw new Error("broadcastSignIn is not there yet");
}

export function broadcastJurisdictionSwitched(): void {
  throw new Error("broadcastJurisdictionSwitched is not there yet");
}
