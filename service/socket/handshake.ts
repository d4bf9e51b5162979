import type { IncomingMessage } from "node:http";
import type { Duplex } from "node:stream";
import { WebSocketServer } from "ws";
import type { Service } from "../server/service.ts";
import { splitUrl } from "../server/url.ts";

const PATHS = new Set(["/client-ws/websocket", "/channels-ws/websocket", "/api/v1/websocket"]);
const PERSONAL_PATH = "/global-users-ws/websocket";

/** Takes new socket connections. A bad token is told by a close code, which clients understand better. */
export function upgradeHandler(service: Service, origins: readonly string[]) {
  const sockets = new WebSocketServer({ noServer: true });
  return (request: IncomingMessage, socket: Duplex, head: Buffer) => {
    socket.on("error", () => socket.destroy());
    const refuse = (status: string) => socket.end(`HTTP/1.1 ${status}\r\nconnection: close\r\n\r\n`);
    const { entrance, world } = service;
    const { personal } = world.spaces;
    if (entrance.isClosed()) {
      socket.destroy();
      return;
    }
    const refused = entrance.takeRefusal();
    if (refused === "silence") return;
    const { path, query } = splitUrl(request.url);
    const isPersonal = path === PERSONAL_PATH && personal !== null;
    const isForeign = origins.length > 0 && !origins.includes(request.headers.origin ?? "");
    if (refused === "403" || isForeign) refuse("403 Forbidden");
    else if (!isPersonal && !PATHS.has(path)) refuse("404 Not Found");
    else {
      sockets.handleUpgrade(request, socket, head, (client) => {
        client.on("error", () => client.terminate());
        const caller = service.readSocketCaller(query.get("token") ?? "");
        if (refused === "close") client.close(1000);
        else if (!caller || (isPersonal && !caller.hasAccess)) client.close(1008, "token expired");
        else {
          const hub = service.hubOf(isPersonal ? personal : caller.world);
          hub.connect(client, caller.userId, query.get("device_id") ?? "");
        }
      });
    }
  };
}
