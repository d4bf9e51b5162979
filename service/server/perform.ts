import type { IncomingHttpHeaders } from "node:http";
import { personId } from "../data/memberNumbers.ts";
import { personalWorld, workspacesOf, worldWith } from "../data/spaces.ts";
import type { World } from "../data/world.ts";
import type { Body } from "./body.ts";
import { findWrongField } from "./fields.ts";
import { isSignedPath } from "./jwt.ts";
import { idOf, withIds } from "./patterns.ts";
import { type Reply, replyTo, replyToError } from "./reply.ts";
import { Answer, type Call, Refusal, type Route } from "./route.ts";
import type { Api } from "./routeTable.ts";
import type { Service } from "./service.ts";
import { fromWire, toWire } from "./wireIds.ts";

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

/** Who calls, "" where a route asks no token, and the world that he calls. */
function readCaller(
  service: Service,
  { params, path, route }: Found,
  { headers, query }: Asked,
  actor?: string,
) {
  const { world } = service;
  if (route.signed && !isSignedPath(path, query, world.clock.now()))
    throw new Refusal(403, "SIGNATURE_EXPIRED");
  if (route.signed || route.open) return { userId: actor ?? "", world };
  const caller = actor ? actorCaller(world, actor, params) : service.readCaller(headers.authorization);
  if (!caller || (route.api && !caller.hasAccess)) throw new Refusal(401, "UNAUTHORIZED");
  if (route.api === "global-users-api") return { userId: caller.userId, world: personalWorld(world) };
  return { userId: caller.userId, world: route.api ? world : caller.world };
}

/** A test shows no token: the workspace is the one that has what the path names. */
function actorCaller(world: World, userId: string, params: Found["params"]) {
  const named = worldWith(
    world,
    Object.values(params).map((id) => idOf(world, id)),
  );
  return { userId, world: named ?? workspacesOf(world, userId)[0] ?? world, hasAccess: true };
}

async function handle(service: Service, asked: Asked, actor?: string): Promise<unknown> {
  const { bytes, files, method, query } = asked;
  if (service.world.missingFeatures.has("media_port") && method === "GET" && asked.path.endsWith("/url")) {
    throw new Refusal(405, "METHOD_NOT_ALLOWED");
  }
  const found = findRoute(service, asked);
  if (!found || isOff(service.world, found.route)) throw new Refusal(404, "ROUTE_NOT_FOUND");
  const { base, path, route } = found;
  const { userId, world } = readCaller(service, found, asked, actor);
  const suspended = world.people.get(userId)?.suspended;
  if (suspended) {
    throw new Refusal(403, "USER_BLOCKED", { data: { reason: suspended.reason, blocked_at: suspended.at } });
  }
  const headers: Record<string, string | undefined> = {};
  for (const [name, value] of Object.entries(asked.headers)) headers[name] = value?.toString();
  const origin = headers.origin ?? "";
  const wrong = asked.isForm ? null : findWrongField(world, asked.body, route.textIds);
  if (wrong) throw new Refusal(400, "INVALID_FIELD", { message: `"${wrong}" has the wrong type` });
  // Only a workspace knows the numbers of its people.
  const body = route.api ? asked.body : fromWire(world, asked.body);
  const params = { ...found.params };
  const knowsMembers = !route.api && !path.startsWith("/apps/");
  if (params.user && knowsMembers) params.user = personId(world, params.user);
  const call = { world, userId, method, base, path, params, query, body, files, bytes, headers, origin };
  const result = await route.handle(actor ? withKeys(call) : call);
  const subject = route.api ? null : path;
  if (!(result instanceof Answer)) return toWire(world, result, subject);
  return result.options.raw ? result : new Answer(toWire(world, result.body, subject), result.options);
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
