/*
 * Disturbs live sockets and topics, so that a test can see how a client copes. Socket controls
 * choose connections by user and device and add up the results of all hubs, while refusals of new
 * sockets are set on the entrance. Topic controls work on the one hub that carries the topic: some
 * leave a fault there for later events or joins, others end the topic or change each listener's
 * track at once.
 */
import { topicName } from "../server/patterns.ts";
import { type Call, Refusal, type Route, route } from "../server/route.ts";
import type { Service } from "../server/service.ts";
import { type ConnectionFilter, type Hub, resetOf } from "../socket/hub.ts";
import { needText, readChoice, readNumber, readText } from "./input.ts";

const DEEDS = [
  "refuse",
  "close",
  "error",
  "lost",
  "skip",
  // The next `n` events come after the one that follows them, the newest first.
  "reorder",
  "repeat",
  "restart",
  "reset",
  "forget",
  "push",
] as const;

/**
 * Admits 1000 to 1003, 1007 to 1014 and 3000 to 4999. The gaps hold codes such as 1005 and 1006,
 * which WebSocket keeps for reporting and forbids in a close frame.
 */
const CLOSE_CODE = /^(100[0-37-9]|101[0-4]|[34]\d{3})$/;
/**
 * In bytes: a WebSocket control frame carries at most 125, and the code takes two of them. A
 * Cyrillic letter needs two bytes in UTF-8, so 61 of them fit and 62, with 124 bytes, don't.
 */
const LONGEST_REASON = 123;

export function socketControls(service: Service): Route[] {
  const { entrance } = service;
  const inAll = (count: (hub: Hub) => number) => service.hubs.reduce((sum, hub) => sum + count(hub), 0);

  const chosen = ({ body }: Call): ConnectionFilter => {
    const user = readText(body, "user");
    return { user: user && service.personOf(user).id, device: readText(body, "device_id") };
  };

  function close(call: Call) {
    const { body } = call;
    const filter = chosen(call);
    // A torn connection sends no close frame, so code and reason are neither read nor checked.
    if (body.abrupt) return { closed: inAll((hub) => hub.tear(filter)) };
    const [code, reason] = [readNumber(body, "code") ?? 1000, readText(body, "reason") ?? ""];
    if (!CLOSE_CODE.test(String(code)) || Buffer.byteLength(reason) > LONGEST_REASON) {
      throw new Refusal(400, "INVALID_CONTROL", { message: "No close frame can carry this code and reason" });
    }
    return { closed: inAll((hub) => hub.close(filter, code, reason)) };
  }

  function refuse({ body }: Call) {
    const how = readChoice(body, "how", ["close", "403", "silence"]) ?? "close";
    const forMs = readNumber(body, "for_ms");
    // With neither field, one socket is refused. With `for_ms` alone the count has no limit and
    // time ends the refusals; with `times` alone there is no time limit.
    const times = readNumber(body, "times") ?? (forMs === undefined ? 1 : Number.POSITIVE_INFINITY);
    entrance.refuseSockets(how, times, forMs ?? Number.POSITIVE_INFINITY);
  }

  function stall(call: Call) {
    const end = readChoice(call.body, "then", ["deliver", "lose"]) ?? "deliver";
    const [filter, ms] = [chosen(call), readNumber(call.body, "for_ms") ?? 0];
    return { stalled: inAll((hub) => hub.stall(filter, ms, end)) };
  }

  function disturbTopic(call: Call) {
    const { body, world } = call;
    const topic = topicName(world, needText(body, "topic"));
    const hub = service.hubWith(topic);
    // Null stands for no particular user: the faults and topic endings below are then set for the
    // topic without naming anybody.
    const userId = chosen(call).user ?? null;
    const deed = readChoice(body, "do", DEEDS);
    if (!deed)
      throw new Refusal(400, "INVALID_CONTROL", { message: `"do" must be one of ${DEEDS.join(", ")}` });
    const reason = readText(body, "reason");
    const event = readText(body, "event");
    const isAboutEvents = deed === "skip" || deed === "reorder";
    // `skip` and `reorder` count events in `n`, the other deeds count in `times`; both default to
    // 1.
    const left = readNumber(body, isAboutEvents ? "n" : "times") ?? 1;
    // The listeners are gathered before the topic is ended below, so the list is the one from
    // before the deed.
    const tracks = (userId ? [userId] : hub.listeners(topic)).map((id) => ({
      id,
      track: hub.track(topic, id),
    }));

    if (deed === "refuse")
      hub.faults.add({ kind: "refuse", topic, userId, reason: reason ?? "temporary", left });
    if (isAboutEvents) hub.faults.add({ kind: deed, topic, userId, reason: "", left });
    if (deed === "push")
      hub.faults.add({ kind: "push", topic, userId, event, reason: reason ?? "refused", left });
    if (deed === "close") hub.endTopic(topic, userId, "phx_close");
    if (deed === "error") hub.endTopic(topic, userId, "phx_error");
    if (deed === "lost") hub.endTopic(topic, userId, "relay_lost", { reason: reason ?? "relay_down" });
    for (const { id, track } of tracks) {
      // A user may have no track on this topic, for example one who was named but isn't listening.
      if (!track) continue;
      const last = track.last();
      if (deed === "restart") track.restart();
      if (deed === "forget") track.forget();
      if (deed === "repeat" && last) hub.sendNow(topic, id, last.event, last.json);
      if (deed === "reset") {
        // The track restarts first, because `resetOf` builds the event from the track as it then
        // stands. Without `head` the current head is kept.
        track.restart(readNumber(body, "head") ?? track.head);
        hub.sendNow(topic, id, ...resetOf(track));
      }
    }
  }

  return [
    route("GET", "/sockets", () => service.hubs.flatMap((hub) => hub.list())),
    route("POST", "/sockets/close", close),
    route("POST", "/sockets/refuse", refuse),
    route("POST", "/sockets/stall", stall),
    route("POST", "/topics", disturbTopic),
    route("DELETE", "/topics", () => {
      // Clears the faults in every hub, not only those of one topic. Refusals set on the entrance
      // aren't touched.
      for (const hub of service.hubs) hub.faults.clear();
    }),
  ];
}
