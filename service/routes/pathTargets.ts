import { stopOf } from "../data/apps.ts";
import type { Bridge, Stream, Thread } from "../data/records.ts";
import { accessDenied, seesThread, seesThreadOfStream } from "../data/rights.ts";
import { stopView } from "../data/views/apps.ts";
import { type Call, type Handler, Refusal, type Route, route } from "../server/route.ts";
import { idOf } from "./input.ts";

export function streamOf({ world, params, userId }: Call): Stream {
  const stream = world.streams.get(idOf(params.stream) ?? "");
  if (!stream) throw new Refusal(404, "STREAM_NOT_FOUND");
  if (!stream.userIds.includes(userId)) throw accessDenied();
  return stream;
}

export function bridgeOf({ world, params, userId }: Call): Bridge {
  const bridge = world.bridges.get(idOf(params.bridge) ?? "");
  if (!bridge) throw new Refusal(404, "BRIDGE_NOT_FOUND");
  if (!bridge.userIds.includes(userId)) throw accessDenied();
  return bridge;
}

/** Nothing reaches the people outside while the app behind the bridge is stopped. */
export function requireRunning({ world }: Call, { installationId }: Bridge): void {
  const stop = stopOf(world, installationId);
  if (stop) throw new Refusal(409, "INSTALLATION_STOPPED", { data: stopView(stop) });
}

/** The thread that the path names, if the caller may see it there. */
export function threadOf(call: Call): Thread {
  const { method, world, params, userId } = call;
  const thread = world.threads.get(idOf(params.thread) ?? "");
  const streamId = idOf(params.stream);
  const isThere = !streamId || thread?.placements.some((place) => place.streamId === streamId);
  if (!thread || !isThere) throw new Refusal(404, "THREAD_NOT_FOUND");
  if (params.bridge) {
    const bridge = bridgeOf(call);
    if (thread.outside?.bridgeId !== bridge.id) throw new Refusal(404, "THREAD_NOT_FOUND");
    if (method !== "GET") requireRunning(call, bridge);
  }
  const stream = streamId ? world.streams.get(streamId) : undefined;
  const sees = seesThread(world, thread, userId);
  if (
    !sees ||
    (stream && !seesThreadOfStream(world, stream, thread, userId) && !thread.userIds.includes(userId))
  ) {
    throw accessDenied();
  }
  return thread;
}

/** Conversations answer under several paths, by where the client has opened them. */
const THREAD_PATHS = [
  "/streams/:stream/threads/:thread",
  "/threads/:thread",
  "/chats/:thread",
  "/bridges/:bridge/dialogs/:thread",
];

export function threadRoutes(method: string, below: string, handle: Handler, rest?: Partial<Route>): Route[] {
  return THREAD_PATHS.map((path) => route(method, path + below, handle, rest));
}
