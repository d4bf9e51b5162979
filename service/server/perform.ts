import type { IncomingHttpHeaders } from "node:http";
import type { World } from "../data/world.ts";
import type { Body } from "./body.ts";
import { isSignedPath } from "./jwt.ts";
import { idOf, withIds } from "./patterns.ts";
import { type Reply, replyTo, replyToError } from "./reply.ts";
import { type Call, Refusal, type Route } from "./route.ts";
import type { Api } from "./routeTable.ts";
import type { Service } from "./service.ts";

/** A call as it came in, whoever makes it. */
export interface Asked extends Body {
  method: string;
  /** As the page asks it, with the API's base. */
  path: string;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  isMedia?: boolean;
}

const BASES: [base: string, apis: Api[]][] = [
  ["/auth-api", ["auth-api"]],
  ["/auth-api-ru", ["auth-api"]],
  ["/auth-api-uz", ["auth-api"]],
  ["/client-api", ["client-api"]],
  ["/builder-api", ["client-api"]],
  ["/global-users-api", ["global-users-api"]],
  ["/api/global_users/v1", ["global-users-api"]],
  ["/api/v1", ["client-api", "auth-api"]],
];

function findBase(asked: string): { base: string; apis: Api[]; path: string } | null {
  for (const [base, apis] of BASES) {
    if (asked === base || asked.startsWith(`${base}/`))
      return { base, apis, path: asked.slice(base.length) || "/" };
  }
  return null;
}

interface Found {
  route: Route;
  params: Record<string, string>;
  base: string;
  path: string;
}

function findRoute({ routes, world }: Service, { isMedia, method, path }: Asked): Found | null {
  const wanted = method === "HEAD" ? "GET" : method;
  const place = findBase(path);
  const found = place && routes.find(place.apis, wanted, place.path);
  // The media port also plays another region, where links to calls are opened without sign-in.
  const isHere = found && (!isMedia || found.route.open);
  if (isHere && (found.route.kind ?? world.kind) === world.kind) return { ...found, ...place };
  const media = isMedia ? routes.find(["media"], wanted, path) : null;
  return media && { ...media, base: "", path };
}

function isOff(world: World, { feature }: Route): boolean {
  const needsMedia = feature === "uploads" || feature === "stickers";
  const { missingFeatures } = world;
  return (
    Boolean(feature && missingFeatures.has(feature)) || (needsMedia && missingFeatures.has("media_port"))
  );
}

/** Who calls; "" where a route asks no token. */
function readCaller(service: Service, route: Route, { headers, query }: Asked, path: string): string {
  const { world } = service;
  if (route.signed) {
    if (isSignedPath(path, query, world.clock.now())) return "";
    throw new Refusal(403, "SIGNATURE_EXPIRED");
  }
  if (route.open) return "";
  const userId = service.readBearer(headers.authorization);
  if (!userId) throw new Refusal(401, "UNAUTHORIZED");
  return userId;
}

async function handle(service: Service, asked: Asked, actor?: string): Promise<unknown> {
  const { world } = service;
  const { body, bytes, files, method, query } = asked;
  if (world.missingFeatures.has("media_port") && method === "GET" && asked.path.endsWith("/url")) {
    throw new Refusal(405, "METHOD_NOT_ALLOWED");
  }
  const found = findRoute(service, asked);
  if (!found || isOff(world, found.route)) throw new Refusal(404, "ROUTE_NOT_FOUND");
  const { base, params, path, route } = found;
  const userId = actor ?? readCaller(service, route, asked, path);
  const suspended = world.people.get(userId)?.suspended;
  if (suspended) {
    throw new Refusal(403, "USER_BLOCKED", { data: { reason: suspended.reason, blocked_at: suspended.at } });
  }
  const headers: Record<string, string | undefined> = {};
  for (const [name, value] of Object.entries(asked.headers)) headers[name] = value?.toString();
  const origin = headers.origin ?? "";
  const call = { world, userId, method, base, path, params, query, body, files, bytes, headers, origin };
  return route.handle(actor ? withKeys(call) : call);
}

/** Tests name things by the keys of the seed. */
function withKeys(call: Call): Call {
  const ids = Object.entries(call.params).map(([name, value]) => [name, idOf(call.world, value)]);
  const body = withIds(call.world, call.body) as Call["body"];
  return { ...call, params: Object.fromEntries(ids), body };
}

/** Answers a call; `actor` is somebody in whose name a test acts, without a token. */
export async function perform(service: Service, asked: Asked, actor?: string): Promise<Reply> {
  try {
    return replyTo(await handle(service, asked, actor));
  } catch (error) {
    return replyToError(error);
  }
}
