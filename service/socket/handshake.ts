import type { IncomingMessage } from "node:http";
import type { Duplex } from "node:stream";
import { WebSocketServer } from "ws";
import type { Service } from "../server/service.ts";
import { splitUrl } from "../server/url.ts";

const PATHS = new Set(["/client-ws/websocket", "/channels-ws/websocket", "/api/v1/websocket"]);
const REGISTRY_PATH = "/global-users-ws/websocket";

/** Takes new socket connections. A bad token is told by a close code, which clients understand better. */
export function upgradeHandler(service: Service, origins: readonly string[]) {
  const sockets = new WebSocketServer({ noServer: true });
  return (request: IncomingMessage, socket: Duplex, head: Buffer) => {
    socket.on("error", () => socket.destroy());
    const refuse = (status: string) => socket.end(`HTTP/1.1 ${status}\r\nconnection: close\r\n\r\n`);
    const { entrance, hub, world } = service;
    if (entrance.isClosed()) {
      socket.destroy();
      return;
    }
    const refused = entrance.takeRefusal();
    if (refused === "silence") return;
    const { path, query } = splitUrl(request.url);
    const isKnown = PATHS.has(path) || (path === REGISTRY_PATH && world.kind === "registry");
    const isForeign = origins.length > 0 && !origins.includes(request.headers.origin ?? "");
    if (refused === "403" || isForeign) refuse("403 Forbidden");
    else if (!isKnown) refuse("404 Not Found");
    else {
      sockets.handleUpgrade(request, socket, head, (client) => {
        const userId = service.readSocketUser(query.get("token") ?? "");
        if (refused === "close") client.close(1000);
        else if (!userId) client.close(1008, "token expired");
        else hub.connect(client, userId, query.get("device_id") ?? "");
      });
    }
  };
}
