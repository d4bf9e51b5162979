import { getGlobalUsersSocketBase } from "@/shared/config/apiBase";
import { subscribeAccessToken } from "../session/tokenBus";
import { SharedClient } from "./SharedClient";
import type { FetchToken, SocketProfile, SocketPublicApi } from "./socketApi";
import { TeamSocketClient } from "./TeamSocketClient";
import { normalizeSocketEndpoint } from "./teamSockets";

/** Where personal chats have a service of their own, it has one socket for the whole page. */
const GLOBAL_USERS_SOCKET_KEY = "global-users";

const GLOBAL_USERS_TOPIC_PATTERN = /^global_users(?::[\w:@.-]+)?$/;

const globalUsersSocketProfile: SocketProfile = {
  topicValidator: (topic) => GLOBAL_USERS_TOPIC_PATTERN.test(topic),
  subscribeTokenRefresh: (_, callback) => subscribeAccessToken((access) => callback(access)),
  isApplicationEvent: (topic) => topic.startsWith("global_users"),
  queueableEvents: new Set(["message_read"]),
};

let socket: SharedClient | null = null;
let fetchTokenFresh: FetchToken | null = null;

/** Start-up tells how to get a new access token when the service refuses the one in use. */
export function setGlobalUsersTokenRefresher(fetchToken: FetchToken): void {
  fetchTokenFresh = fetchToken;
  socket?.client.setFetchTokenFresh(fetchToken);
}

function globalUsersSocketEndpoint(): string {
  const endpoint = normalizeSocketEndpoint(getGlobalUsersSocketBase());
  if (!endpoint) throw new Error("Не удалось построить endpoint WebSocket для Global Users");
  return endpoint;
}

/** Each call needs one `releaseGlobalUsersSocket`. */
export function acquireGlobalUsersSocket(accessToken: string): SocketPublicApi {
  if (!accessToken) throw new Error("token не указан для Global Users WebSocket");
  socket ??= openSocket(accessToken);
  return socket.hold(accessToken);
}

function openSocket(accessToken: string): SharedClient {
  const endpoint = globalUsersSocketEndpoint();
  const client = new TeamSocketClient(
    GLOBAL_USERS_SOCKET_KEY,
    endpoint,
    accessToken,
    globalUsersSocketProfile,
  );
  if (fetchTokenFresh) client.setFetchTokenFresh(fetchTokenFresh);
  const opened = new SharedClient(client, "[global-users-socket]", () => {
    if (socket === opened) socket = null;
  });
  return opened;
}

export function releaseGlobalUsersSocket(): void {
  socket?.release();
}

/** For a sign-out or an account change. */
export function disconnectGlobalUsersSocket(): void {
  socket?.end();
  socket = null;
}

export function forceReconnectGlobalUsersSocket(): void {
  socket?.forceReconnect();
}

/** In milliseconds. */
export function globalUsersLastMessageAge(): number | null {
  return socket?.client.getLastMessageElapsed() ?? null;
}
