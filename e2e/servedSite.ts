import { readFile } from "node:fs/promises";
import type { IncomingMessage, ServerResponse } from "node:http";
import type { Socket } from "node:net";
import { join } from "node:path";
import { setTimeout } from "node:timers/promises";
import { createProxyServer } from "httpxy";
import { contentTypeOf } from "../host/server/staticFiles.ts";
import { openSecurePort, type RunningService } from "../service/start.ts";
import { API_ORIGINS, AUTH_ORIGINS, PRODUCT_DOMAIN, WEB_HOSTS } from "../src/shared/config/deployment.ts";
import type { Site } from "./world.ts";

const LATE_MS = 300;

export const HOSTS = { media: `storage.ru.${PRODUCT_DOMAIN}`, bank: "bank.example" };
const { main: MAIN, test: TEST_STAND } = WEB_HOSTS;

/** What the pages of the web hosts may ask of another one. */
interface Allowed {
  methods: string;
  headers: string;
}
const API = { methods: "GET, POST, PUT, PATCH, DELETE", headers: "Authorization, Content-Type, X-Team-Id" };
const STORAGE = { methods: "GET, PUT", headers: "Content-Type" };

/** The client as the README says to put it into service. Every host of its build leads to this machine. */
export async function serveOnHosts(service: RunningService, findBuild: () => string): Promise<Site> {
  const targets: Record<string, [target: string | null, allowed?: Allowed]> = {
    [new URL(AUTH_ORIGINS.ru).host]: [service.url, API],
    [new URL(API_ORIGINS.ru).host]: [service.url, API],
    [new URL(API_ORIGINS.ruTest).host]: [service.url, API],
    [TEST_STAND]: [service.url],
    [HOSTS.media]: [service.media_url, STORAGE],
    [HOSTS.bank]: [service.bank_url],
  };
  const findTarget = (host: string) =>
    host.endsWith(`.app.${PRODUCT_DOMAIN}`) ? ([service.apps_url] as const) : (targets[host] ?? []);
  const proxy = createProxyServer({ secure: false, selfHandleResponse: true });
  proxy.on("proxyRes", async (answer, _request, response) => {
    await setTimeout(LATE_MS);
    const headers = Object.entries(answer.headers).filter(([name]) => !name.startsWith("access-control-"));
    response.writeHead(answer.statusCode ?? 502, Object.fromEntries(headers));
    answer.pipe(response);
  });

  const { server, url } = await openSecurePort(0);
  server.on("request", async (request, response) => {
    const { headers, method, url: path = "/" } = request;
    const { host = "" } = headers;
    if (host === MAIN || (host === TEST_STAND && !path.startsWith("/api/"))) {
      return showFile(response, findBuild(), path.replace(/\?.*/, ""));
    }
    const [target, allowed] = findTarget(host);
    if (allowed) allowPages(request, response, allowed);
    if (allowed && method === "OPTIONS") {
      await setTimeout(LATE_MS);
      response.writeHead(204).end();
    } else if (target) proxy.web(request, response, { target }).catch(() => response.destroy());
    else response.destroy();
  });
  server.on("upgrade", (request, socket: Socket, head) => {
    const [target] = findTarget(request.headers.host ?? "");
    if (target) proxy.ws(request, socket, { target }, head).catch(() => socket.destroy());
    else socket.destroy();
  });

  return {
    url: `https://${MAIN}`,
    browserArgs: [`--host-resolver-rules=MAP * ${new URL(url).host}`],
    async close() {
      server.closeAllConnections();
      await new Promise((closed) => server.close(closed));
    },
  };
}

function allowPages({ headers: { origin } }: IncomingMessage, response: ServerResponse, allowed: Allowed) {
  response.setHeader("vary", "Origin");
  if (origin !== `https://${MAIN}` && origin !== `https://${TEST_STAND}`) return;
  response.setHeader("access-control-allow-origin", origin);
  response.setHeader("access-control-allow-methods", allowed.methods);
  response.setHeader("access-control-allow-headers", allowed.headers);
}

async function showFile(response: ServerResponse, build: string, path: string) {
  const isAsset = path.startsWith("/assets/");
  if (!isAsset) await setTimeout(LATE_MS);
  const read = (name: string) => readFile(join(build, name)).catch(() => null);
  const file = await read(path);
  if (isAsset && !file) return response.writeHead(404).end();
  response.setHeader("content-type", contentTypeOf(file ? path : "index.html"));
  if (!isAsset) response.setHeader("cache-control", "no-cache");
  response.end(file ?? (await read("index.html")));
}
