import { vi } from "vitest";

/** A tab: its own copy of every module, over the storage and the channels that all tabs share. */
export async function openTab() {
  vi.resetModules();
  return {
    ...(await import("@/shared/config/contours")),
    ...(await import("../storage/accessToken")),
    ...(await import("./accessRefreshScheduler")),
    ...(await import("./authExpired")),
    ...(await import("./hooks")),
    ...(await import("./identity")),
    ...(await import("./refresh")),
    ...(await import("./refreshTokenStore")),
    ...(await import("./requestWithAuthSession")),
    ...(await import("./teamTokens")),
    ...(await import("./tokenSync")),
    ...(await import("./withTeamToken")),
  };
}

/** The browser's database answers in real time, so only the clock and the timers are held. */
export function holdTime(): void {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date", "performance"] });
}

export async function passTime(ms: number): Promise<void> {
  const step = 100;
  for (let passed = 0; passed <= ms; passed += step) {
    for (let turn = 0; turn < 8; turn++) await new Promise((resolve) => setImmediate(resolve));
    await vi.advanceTimersByTimeAsync(Math.min(step, ms - passed));
  }
}

/** What another tab does meanwhile reaches the databases at once, but not yet this tab's copy of the local storage. */
export async function whileStorageLags(elsewhere: () => unknown): Promise<void> {
  const copy = Object.entries(localStorage);
  await elsewhere();
  localStorage.clear();
  for (const [key, value] of copy) localStorage.setItem(key, value);
}

let issued = 0;

export function accessTokenFor(
  userId: string,
  lifeMs = 900_000,
): { access: string; access_expires_at: number } {
  const exp = Math.floor((Date.now() + lifeMs) / 1000);
  issued++;
  const access = ["{}", JSON.stringify({ user_id: userId, exp, jti: issued }), "signature"]
    .map(btoa)
    .join(".");
  return { access, access_expires_at: exp };
}

export const answer = (status: number, body: unknown = {}) =>
  new Response(JSON.stringify(body), { status, headers: { "Content-Type": "application/json" } });

/** A request that nobody answers ends only when it is cancelled. */
export const silence = (signal?: AbortSignal | null) =>
  new Promise<Response>((_, reject) => {
    signal?.addEventListener("abort", () => reject(signal.reason));
  });

/** The service's side of a session: each renewal gives a new refresh token and ends the old one. */
export function serveSession(userId = "u1") {
  const service = {
    refreshToken: "r1",
    sent: [] as string[],
    /** What happens to a renewal before the service sees it; nothing means that it gets through. */
    onTheWay: (_attempt: number, _signal?: AbortSignal | null): Promise<Response> | Response | undefined =>
      undefined,
  };
  vi.stubGlobal("fetch", async (_url: string, { body, signal }: RequestInit) => {
    const refresh = JSON.parse(String(body)).refresh;
    service.sent.push(refresh);
    const disturbance = service.onTheWay(service.sent.length, signal);
    if (disturbance) return disturbance;
    await new Promise((resolve) => setTimeout(resolve, 200));
    if (refresh !== service.refreshToken) return answer(401, { error_code: "INVALID_REFRESH" });
    service.refreshToken = `r${Number(refresh.slice(1)) + 1}`;
    return answer(200, { data: { ...accessTokenFor(userId), refresh: service.refreshToken } });
  });
  return service;
}
