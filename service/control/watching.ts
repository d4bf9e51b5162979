/*
 * Gives access to the service's log: one route answers with what is found there, the other waits
 * for a match. Both build the same filter from the query.
 */
import type { LogFilter } from "../server/log.ts";
import { type Call, Refusal, type Route, route } from "../server/route.ts";
import type { Service } from "../server/service.ts";

const WAIT_MS = 5000;

function readFilter({ query }: Call): LogFilter {
  const text = (name: string) => query.get(name) ?? undefined;
  return {
    kind: text("kind"),
    user: text("user"),
    path: text("path"),
    topic: text("topic"),
    event: text("event"),
    since: Number(query.get("since") ?? 0),
  };
}

export function watchingControls({ log }: Service): Route[] {
  async function wait(call: Call) {
    const found = await log.wait(readFilter(call), Number(call.query.get("timeout_ms") ?? WAIT_MS));
    // A wait without result becomes a 408 that repeats the query, so the caller sees which filter
    // matched nothing.
    if (!found) throw new Refusal(408, "NOTHING_CAME", { message: `Nothing came for ${call.query}` });
    return found;
  }

  return [route("GET", "/log", (call) => log.find(readFilter(call))), route("GET", "/wait", wait)];
}
