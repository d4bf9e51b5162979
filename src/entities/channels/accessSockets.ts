/*
 * Shares one socket per endpoint among all who need a connection with the user's own token.
 * `acquireAccessSocket` finds or opens the socket and takes a hold on it, `releaseAccessSocket`
 * gives a hold back, and the map holds the sockets in use until they end or the session is reset.
 */
import { SharedClient } from "@/shared/lib/realtime/SharedClient";
import type { SocketPublicApi } from "@/shared/lib/realtime/socketApi";
import { TeamSocketClient } from "@/shared/lib/realtime/TeamSocketClient";
import { normalizeSocketEndpoint, TEAM_SOCKET_PROFILE } from "@/shared/lib/realtime/teamSockets";
import { refreshAccessToken } from "@/shared/lib/session/refresh";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import { subscribeAccessToken } from "@/shared/lib/session/tokenBus";

const profile = {
  ...TEAM_SOCKET_PROFILE,
  resolveFallbackToken: undefined,
  // The first argument goes unused: there is one access token for the user, whichever workspace
  // asks.
  subscribeTokenRefresh: (_: string, callback: (token: string) => void) =>
    subscribeAccessToken((access) => callback(access)),
};

const sockets = new Map<string, SharedClient>();
registerResetStep(() => {
  for (const socket of sockets.values()) socket.end();
  sockets.clear();
}, "work");

/** A connection with the user's own token, in place of the workspace's. Each call needs one `releaseAccessSocket`. */
export function acquireAccessSocket(teamId: string, base: string, access: string): SocketPublicApi {
  // Acquiring and releasing must work out the same key from `base`, or a release would miss its
  // socket.
  const endpoint = normalizeSocketEndpoint(base) ?? base;
  const socket = sockets.get(endpoint) ?? openSocket(teamId, endpoint, access);
  return socket.hold(access);
}

export function releaseAccessSocket(base: string): void {
  sockets.get(normalizeSocketEndpoint(base) ?? base)?.release();
}

function openSocket(teamId: string, endpoint: string, access: string): SharedClient {
  const client = new TeamSocketClient(teamId, endpoint, access, profile);
  client.setFetchTokenFresh(
    async (_, refused) => (await refreshAccessToken({ rejectedAccess: refused })).access,
  );
  const socket = new SharedClient(client, "[channel-socket]", () => {
    // After a reset another socket may stand under this endpoint, and the late end of the old one
    // mustn't remove it.
    if (sockets.get(endpoint) === socket) sockets.delete(endpoint);
  });
  sockets.set(endpoint, socket);
  return socket;
}
