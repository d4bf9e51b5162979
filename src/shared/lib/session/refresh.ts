export interface RefreshOptions {
  signal?: AbortSignal;
  /** A stored token with less time left is renewed. */
  minValidityMs?: number;
  /** A token that the service has just refused, however valid it looks. */
  rejectedAccess?: string;
}

/** `refresh` is empty when the stored access token was still good. */
export interface SessionTokens {
  access: string;
  refresh: string;
}

export async function refreshAccessToken(_options: RefreshOptions = {}): Promise<SessionTokens> {
  throw new Error("refreshAccessToken is not there yet");
}
