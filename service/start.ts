import { createServer, type RequestListener, type Server } from "node:http";
import { createServer as createSecureServer } from "node:https";
import type { AddressInfo } from "node:net";
import { generate } from "selfsigned";
import { bankHandler } from "./bank/bank.ts";
import { control } from "./control/control.ts";
import type { ServiceKind } from "./data/world.ts";
import { MediaRooms } from "./media-room/rooms.ts";
import { appHandler } from "./sample-app/appHandler.ts";
import { httpHandler } from "./server/httpServer.ts";
import { Service } from "./server/service.ts";
import { splitUrl } from "./server/url.ts";
import { upgradeHandler } from "./socket/handshake.ts";

export interface StartOptions {
  /** 0 = any free one. */
  port?: number;
  /** The https port for files, stickers and app pages: 0 = any free one, null = off. */
  media_port?: number | null;
  /** The http port of the bank at which people pay. */
  bank_port?: number;
  kind?: ServiceKind;
  location?: "RUS" | "UZB";
  /** Pages that may open the socket; empty = all. */
  origins?: string[];
  /** The client's web domain, for the links in its messages. */
  web_domain?: string;
  seed?: number;
  /** When the service's time begins, in ms; the machine's time when absent. */
  now?: number;
  /** Whether Kira answers and the background talk goes on. */
  script?: boolean;
  /** Whether installed apps can be opened, each at a port of its own. */
  apps?: boolean;
  /** A folder served under /updates. */
  updates?: string;
  /** Where pages find the files and the bank when an https server stands in front. Apps have names of their own then. */
  hosts?: { media: string; bank: string };
}

export interface RunningService {
  url: string;
  media_url: string | null;
  bank_url: string;
  /** Answers for every installed app by the name that it is asked at. */
  apps_url: string | null;
  /** Where calls are heard and seen. */
  mediaRooms: MediaRooms;
  /** A control by method and path ("/reset"); gives its answer and throws when it is refused. */
  control(method: string, path: string, body?: Record<string, unknown>): Promise<unknown>;
  stop(): Promise<void>;
}

const HOST = "127.0.0.1";
/** Some are left for apps that are installed later. */
const APP_PORTS = 32;

async function listen(server: Server, port: number): Promise<number> {
  // Clients end what they don't need. A busy process would close a connection just as its next request is on the way.
  server.keepAliveTimeout = 0;
  await new Promise<void>((resolve, reject) => {
    server.once("error", reject);
    server.listen(port, HOST, resolve);
  });
  return (server.address() as AddressInfo).port;
}

/** With a certificate that only this machine has made. */
export async function openSecurePort(port: number): Promise<{ server: Server; url: string }> {
  const { cert, private: key } = await generate([{ name: "commonName", value: "localhost" }], {
    keyType: "ec",
    extensions: [
      {
        name: "subjectAltName",
        altNames: [
          { type: 2, value: "localhost" },
          { type: 7, ip: HOST },
        ],
      },
    ],
  });
  const server = createSecureServer({ cert, key });
  return { server, url: `https://${HOST}:${await listen(server, port)}` };
}

/** Starts a service with a world of its own; any number of them run side by side. */
export async function start(options: StartOptions = {}): Promise<RunningService> {
  const { hosts, media_port = null, origins = [], updates } = options;
  const media = media_port === null ? null : await openSecurePort(media_port);
  const bank = createServer();
  const bankUrl = `http://${HOST}:${await listen(bank, options.bank_port ?? 0)}`;
  const appServers = Array.from({ length: options.apps ? APP_PORTS : 0 }, () => createServer());
  const appPorts = await Promise.all(appServers.map((server) => listen(server, 0)));
  const service = new Service({
    kind: options.kind ?? "fixed",
    seed: options.seed ?? 1,
    now: options.now,
    script: options.script ?? false,
    location: options.location ?? "RUS",
    webDomain: options.web_domain ?? "localhost",
    mediaUrl: hosts ? `https://${hosts.media}` : (media?.url ?? null),
    bankUrl: hosts ? `https://${hosts.bank}` : bankUrl,
    appPorts: hosts ? [] : appPorts,
  });
  const { entrance, mediaRooms } = service;
  const server = createServer();
  const open = (port: Server, handle: RequestListener) => {
    port.on("connection", (socket) => entrance.watch(socket));
    port.on("request", handle);
  };
  const answer = httpHandler(service, { updates });
  const openSocket = upgradeHandler(service, origins);
  open(server, (request, response) => {
    if (!MediaRooms.isMeant(request)) void answer(request, response);
    else if (entrance.isClosed()) request.destroy();
    else void mediaRooms.answer(request, response);
  });
  server.on("upgrade", (request, socket, head) => {
    if (!MediaRooms.isMeant(request)) openSocket(request, socket, head);
    else if (entrance.isClosed()) socket.destroy();
    else void mediaRooms.upgrade(request, socket, head);
  });
  if (media) open(media.server, httpHandler(service, { isMedia: true }));
  open(bank, bankHandler(service));
  for (const port of appServers) port.on("request", appHandler(service));

  async function stop(): Promise<void> {
    service.stop();
    const servers = [server, bank, ...appServers, ...(media ? [media.server] : [])];
    const closed = servers.map((port) => new Promise((resolve) => port.close(resolve)));
    entrance.destroyAll();
    for (const port of appServers) port.closeAllConnections();
    await Promise.all(closed);
  }

  let port: number;
  try {
    port = await listen(server, options.port ?? 0);
  } catch (error) {
    await stop();
    throw error;
  }
  mediaRooms.url = `ws://${HOST}:${port}`;
  return {
    url: `http://${HOST}:${port}`,
    media_url: media?.url ?? null,
    bank_url: bankUrl,
    apps_url: appPorts[0] ? `http://${HOST}:${appPorts[0]}` : null,
    mediaRooms,
    async control(method, path, body = {}) {
      const { path: plainPath, query } = splitUrl(path);
      const reply = await control(service, {
        method,
        path: plainPath,
        query,
        body,
        headers: {},
        files: {},
        bytes: Buffer.alloc(0),
      });
      if (reply.status >= 400)
        throw new Error(`${method} ${path}: ${reply.status} ${JSON.stringify(reply.json)}`);
      return reply.json;
    },
    stop,
  };
}
