/*
 * Speaks for other people: pushes events, sets presence, writes messages into a thread and emits
 * raw events on a topic. People come from the service and topics from the hub that carries them,
 * while messages go through the same `sendMessage` as the data layer. Pushes and presence name
 * their person in the path; messages and events may name one in the body and have a fallback when
 * they don't.
 */
import { setTimeout as sleep } from "node:timers/promises";
import { sendMessage } from "../data/changes/sendMessage.ts";
import { worldWith } from "../data/spaces.ts";
import { idOf, topicName, withIds } from "../server/patterns.ts";
import { type Call, Refusal, type Route, route } from "../server/route.ts";
import type { Service } from "../server/service.ts";
import { announcePresence } from "../socket/presence.ts";
import { needText, readNumber, readObject, readText } from "./input.ts";

/** Other people's voices: what they push and write, and whether they are there. */
export function actingControls(service: Service): Route[] {
  function push({ body, params, world }: Call) {
    const person = service.personOf(params.user);
    const payload = withIds(world, readObject(body, "payload")) as Call["body"];
    const topic = topicName(world, needText(body, "topic"));
    return service.hubWith(topic).push(person.id, topic, needText(body, "event"), payload);
  }

  function setPresence({ body, params, world }: Call) {
    const person = service.personOf(params.user);
    announcePresence(world, person.id, Boolean(body.is_online), readNumber(body, "last_seen_date"));
    // Read back from the person after the announcement, so the answer shows the state that now
    // holds and not what was asked for.
    return { is_online: person.isOnline, last_seen_date: person.lastSeenAt };
  }

  async function sendMessages({ body, world }: Call) {
    const id = idOf(world, needText(body, "thread"));
    const place = worldWith(world, [id]);
    const thread = place?.threads.get(id);
    if (!place || !thread) throw new Refusal(404, "THREAD_NOT_FOUND");
    const count = readNumber(body, "count") ?? 1;
    const text = readText(body, "text");
    const pause = readNumber(body, "every_ms") ?? 0;
    const owner = world.keys.get("owner")?.id;
    // The first member who isn't the owner writes by default. In a thread with the owner alone the
    // search finds nobody, and the first member, the owner, is taken.
    const other = thread.userIds.find((id) => id !== owner) ?? thread.userIds[0];
    const author = service.personOf(readText(body, "user") ?? other);
    const ids: string[] = [];
    for (let number = 1; number <= count; number++) {
      // The pause comes before each message but the first: a count of 3 with `every_ms` 100 waits
      // twice, about 200 ms, and the answer comes after the last message. A count of 0 sends
      // nothing and gives an empty list.
      if (pause && number > 1) await sleep(pause);
      // The stop parts the number from the time of day, which pages write right after a text.
      const written = text ?? `Сообщение ${number}.`;
      ids.push(sendMessage(place, author.id, thread, { text: written, silent: body.silent === true }).id);
    }
    return { ids };
  }

  function sendEvent({ body, world }: Call) {
    const topic = topicName(world, needText(body, "topic"));
    const user = readText(body, "user");
    const hub = service.hubWith(topic);
    // Without `user` the event goes to those who listen to the topic at this moment.
    const people = user ? [service.personOf(user).id] : hub.listeners(topic);
    const payload = readObject(body, "payload");
    // Only an explicit `numbered: false` turns numbering off; a left-out field keeps it on.
    const sent = hub.emitRaw(people, topic, needText(body, "event"), payload, body.numbered !== false);
    return { sent };
  }

  return [
    route("POST", "/as/:user/push", push),
    route("PUT", "/as/:user/presence", setPresence),
    route("POST", "/messages", sendMessages),
    route("POST", "/events", sendEvent),
  ];
}
