import { create } from "zustand";
import { getOrchestratorOrigin } from "@/shared/config/apiBase";
import { readAccessToken } from "../storage/accessToken";
import { asNumber, asRecord, asText } from "../wire/fields";

interface BlockInfo {
  reason: string | null;
  blockedAtMs: number | null;
}

interface BlockedUserState extends BlockInfo {
  isBlocked: boolean;
  /** Counts the refusals, so that a retry can tell whether a new one came meanwhile. */
  blockedGeneration: number;
  setBlocked(info: BlockInfo): void;
  clear(): void;
}

/** Whether the service has shut the signed-in user out. */
export const useBlockedUserStore = create<BlockedUserState>()((set) => ({
  isBlocked: false,
  reason: null,
  blockedAtMs: null,
  blockedGeneration: 0,
  setBlocked: ({ reason, blockedAtMs }) =>
    set((state) => ({
      isBlocked: true,
      reason: reason ?? state.reason,
      blockedAtMs: blockedAtMs ?? state.blockedAtMs,
      blockedGeneration: state.blockedGeneration + 1,
    })),
  clear: () => set({ isBlocked: false, reason: null, blockedAtMs: null }),
}));

export function recordUserBlocked(
  status: number,
  errorCode: string | null,
  body: unknown,
  url: string,
): void {
  if (status !== 403 || errorCode !== "USER_BLOCKED") return;
  if (isOutsideService(url) || !readAccessToken()) return;
  useBlockedUserStore.getState().setBlocked(readBlockInfo(body));
}

const REASON_LENGTH = 500;
const LATEST_TIME = 8.64e15;

function readBlockInfo(body: unknown): BlockInfo {
  const data = asRecord(asRecord(body)?.data);
  const blockedAt = asNumber(data?.blocked_at);
  return {
    reason: asText(data?.reason)?.slice(0, REASON_LENGTH) ?? null,
    blockedAtMs: blockedAt !== null && blockedAt > 0 && blockedAt <= LATEST_TIME ? blockedAt : null,
  };
}

/** The services around apps have blocks of their own, which do not shut anybody out of the chats. */
function isOutsideService(url: string): boolean {
  if (url.startsWith(getOrchestratorOrigin())) return true;
  try {
    return new URL(url, location.origin).pathname.startsWith("/builder-api/");
  } catch {
    return false;
  }
}
