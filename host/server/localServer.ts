import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo, Socket } from "node:net";
import { createForwarder } from "./forwarder.ts";
import { MEDIA_ROUTE } from "./mediaCache.ts";
import { resolveStatic, sendFile, sendPlain } from "./staticFiles.ts";
import { isTrustedRequest } from "./trustedRequest.ts";
import {
  buildRules,
  DEFAULT_JURISDICTION,
  type JurisdictionId,
  originHeaderFor,
  resolveUpstream,
} from "./upstreams.ts";

const HOST = "127.0.0.1";

export interface ServerOptions {
  /** The built client. */
  distDir: string;
  port: number;
  /** Asked at every request: the next one after a change goes to the new region. */
  getJurisdiction?: () => JurisdictionId;
  media?: { handle(request: IncomingMessage, response: ServerResponse): Promise<void> };
  onReadError?: (file: string, error: unknown) => void;
}

export interface LocalServer {
  port: number;
  /** Connections to the service, which may be dead. */
  cutLines(): void;
  close(): Promise<void>;
}

/** Shows the client to the application's windows, and leads their requests to the service. */
export async function startServer(options: ServerOptions): Promise<LocalServer> {
  const { distDir, getJurisdiction = () => DEFAULT_JURISDICTION, media, onReadError } = options;
  const forwarder = createForwarder();
  const findRoute = (url: string) => {
    const jurisdiction = getJurisdiction();
    const route = resolveUpstream(url, buildRules(jurisdiction));
    return route && { ...route, origin: originHeaderFor(jurisdiction) };
  };

  // Node.js breaks off what takes five minutes, and a large upload may.
  const server = createServer({ requestTimeout: 0 }, (request, response) => {
    const { url = "/" } = request;
    if (media && url.startsWith(MEDIA_ROUTE)) {
      void media.handle(request, response);
      return;
    }
    const route = findRoute(url);
    if (route) {
      // The service would take any site's request for one of the application.
      if (!isTrustedRequest(request)) sendPlain(response, 403);
      else void forwarder.forward(request, response, route);
      return;
    }
    const asked = resolveStatic(url, distDir, request.headers["sec-fetch-mode"] === "navigate");
    if (asked.kind === "notfound") sendPlain(response, 404, "not found");
    else void sendFile(response, asked.file, onReadError);
  });

  server.on("upgrade", (request, socket: Socket, head) => {
    const route = findRoute(request.url ?? "/");
    const { origin } = request.headers;
    const isOwn = origin === undefined || origin === `http://${HOST}:${port}`;
    if (route && isOwn) void forwarder.forwardSocket(request, socket, head, route);
    else socket.destroy();
  });

  await new Promise<void>((resolve, reject) => {
    server.once("error", reject);
    server.listen(options.port, HOST, resolve);
  });
  const { port } = server.address() as AddressInfo;

  return {
    port,
    cutLines: forwarder.cutLines,
    close: () =>
      new Promise((resolve) => {
        server.close(() => resolve());
        forwarder.close();
        server.closeAllConnections();
      }),
  };
}
