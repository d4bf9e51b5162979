import { createBus } from "../async/bus";
import { asNumber, asRecord, asText, parseList } from "../wire/fields";
import { compareStoredSession } from "./refreshTokenStore";
import { TEAM_TOKEN_STORAGE_PREFIX } from "./teamTokenStore";

export type TokenSyncMessage =
  | { type: "TOKENS_REFRESHED"; teamIds: string[] }
  | { type: "SIGN_OUT"; isExpired: boolean }
  /** Somebody signed in since: what this tab shows belongs to an earlier session. */
  | { type: "SIGN_IN" }
  | { type: "JURISDICTION_SWITCHED" };

const messages = createBus<TokenSyncMessage>("[tokenSync] handler threw");
let channel: BroadcastChannel | null = null;

/** Hears what other tabs do with the session. */
export function subscribeTokenSync(handler: (message: TokenSyncMessage) => void): () => void {
  if (!openChannel() && typeof window !== "undefined")
    window.addEventListener("storage", readTokenFromStorage);
  return messages.subscribe(handler);
}

export function broadcastTokensRefreshed(teamIds: string[]): void {
  post({ type: "TOKENS_REFRESHED", teamIds });
}

/** `isExpired`: nobody wanted it. */
export function broadcastSignOut({ isExpired = false } = {}): void {
  post({ type: "SIGN_OUT", at: Date.now(), isExpired });
}

export function broadcastSignIn(): void {
  post({ type: "SIGN_IN" });
}

export function broadcastJurisdictionSwitched(): void {
  post({ type: "JURISDICTION_SWITCHED" });
}

function post(message: Record<string, unknown>): void {
  openChannel()?.postMessage(message);
}

/** One channel for each tab, as a channel does not hear itself. */
function openChannel(): BroadcastChannel | null {
  if (channel || typeof BroadcastChannel === "undefined") return channel;
  try {
    channel = new BroadcastChannel("qlo_token_sync");
    channel.onmessage = async ({ data }) => {
      const message = await readTokenSyncMessage(data);
      if (message) messages.publish(message);
    };
  } catch {
    // Forbidden together with the other storage of the site.
  }
  return channel;
}

async function readTokenSyncMessage(data: unknown): Promise<TokenSyncMessage | null> {
  const record = asRecord(data);
  switch (record?.type) {
    case "TOKENS_REFRESHED":
      return {
        type: record.type,
        teamIds: parseList(record.teamIds, asText),
      };
    case "SIGN_OUT":
      // The browser may have frozen this tab for minutes, and the tokens stored by now are those of a new sign-in.
      return (await isBeforeLastSave(asNumber(record.at)))
        ? { type: "SIGN_IN" }
        : { type: record.type, isExpired: record.isExpired === true };
    case "SIGN_IN":
    case "JURISDICTION_SWITCHED":
      return { type: record.type };
    default:
      return null;
  }
}

async function isBeforeLastSave(at: number | null): Promise<boolean> {
  return at !== null && (await compareStoredSession(at)) === "newer";
}

/** Without channels, the stored tokens themselves tell of their change. */
function readTokenFromStorage({ key, newValue }: StorageEvent): void {
  if (!newValue || !key?.startsWith(TEAM_TOKEN_STORAGE_PREFIX)) return;
  const teamId = key.slice(TEAM_TOKEN_STORAGE_PREFIX.length);
  messages.publish({ type: "TOKENS_REFRESHED", teamIds: teamId ? [teamId] : [] });
}
