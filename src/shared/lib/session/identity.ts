/** One name for the signed-in user of this region: the same after a renewal of the tokens. */
export function sessionIdentityKey(): string {
  throw new Error("sessionIdentityKey is not there yet");
}

/** Nobody was signed in when the key was made. */
export function isAnonymousIdentityKey(key: string): boolean {
  return key.endsWith("-anonymous");
}
