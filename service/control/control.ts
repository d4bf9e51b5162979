/*
 * Receives every control request, finds its route and turns the result or the error into a reply.
 * Routes come from two kinds of source: makers that are given the service, and fixed lists that
 * work on the world in the call alone. Before anything runs, the hubs are flushed. A path that
 * names a person and one of the REST APIs skips the table and is performed as an ordinary request
 * of that person.
 */
import { type Asked, perform } from "../server/perform.ts";
import { type Reply, replyToError } from "../server/reply.ts";
import { Answer, type Call, Refusal, type Route } from "../server/route.ts";
import { RouteTable } from "../server/routeTable.ts";
import type { Service } from "../server/service.ts";
import { accountControls } from "./accounts.ts";
import { actingControls } from "./acting.ts";
import { appSituations } from "./apps.ts";
import { bridgeSituations } from "./bridges.ts";
import { callSituations } from "./calls.ts";
import { channelSituations } from "./channels.ts";
import { ruleControls } from "./rules.ts";
import { situations } from "./situations.ts";
import { socketControls } from "./sockets.ts";
import { walletControls } from "./wallet.ts";
import { watchingControls } from "./watching.ts";
import { worldControls } from "./world.ts";

/**
 * One table per service, built at its first control and used again afterwards. The weak keys let a
 * service that is no longer used be collected together with its table.
 */
const tables = new WeakMap<Service, RouteTable>();

function tableOf(service: Service): RouteTable {
  const known = tables.get(service);
  if (known) return known;
  const makers = [
    worldControls,
    actingControls,
    ruleControls,
    socketControls,
    accountControls,
    walletControls,
    watchingControls,
  ];
  const routes: Route[] = [
    ...makers.flatMap((make) => make(service)),
    ...situations,
    ...appSituations,
    ...bridgeSituations,
    ...callSituations,
    ...channelSituations,
  ];
  const table = new RouteTable(routes, "control");
  tables.set(service, table);
  return table;
}

/** Runs a control of the tests; its answer is not wrapped in `data`. */
export async function control(service: Service, asked: Asked): Promise<Reply> {
  // What was done before must not feel what is set now.
  for (const hub of service.hubs) hub.flush();
  try {
    // "/as/anna/client-api/threads" gives the user "anna" and the path "/client-api/threads".
    // "/as/anna/push" doesn't match and goes on to the table.
    const acting = /^\/as\/([^/]+)(\/(?:auth|client|global-users)-api.*)$/.exec(asked.path);
    // The `await` keeps a failure of `actAs` inside this `try`; a bare return of the promise would
    // let it past the `catch`.
    if (acting?.[1] && acting[2]) return await actAs(service, acting[1], { ...asked, path: acting[2] });
    const { body, bytes, files, method, path, query } = asked;
    const found = tableOf(service).find(["control"], method, path);
    if (!found) throw new Refusal(404, "CONTROL_NOT_FOUND", { message: `No control ${method} ${path}` });
    const { params, route } = found;
    // A control acts for no signed-in user, so `userId` stays empty. Handlers take the person they
    // need from the path or the body.
    const call: Call = {
      world: service.world,
      userId: "",
      method,
      base: "",
      path,
      params,
      query,
      body,
      bytes,
      files,
      headers: {},
      origin: "",
    };
    const result = await route.handle(call);
    if (result instanceof Answer) {
      return { status: result.options.status ?? 200, headers: {}, json: result.body };
    }
    // Only undefined means "no content". A handler that returns null answers 200 with null as its
    // body.
    return { status: result === undefined ? 204 : 200, headers: {}, json: result };
  } catch (error) {
    return replyToError(error);
  }
}

/** A REST call in somebody's name, without his token. */
async function actAs(service: Service, user: string, asked: Asked): Promise<Reply> {
  const person = service.personOf(user);
  const reply = await perform(service, asked, person.id);
  const { json } = reply;
  // Only successful answers are unwrapped: `{ data: [1] }` with status 200 becomes `[1]`, while an
  // error keeps its whole body.
  const isWrapped = reply.status < 400 && typeof json === "object" && json !== null && "data" in json;
  return isWrapped ? { ...reply, json: json.data } : reply;
}
