/*
 * Plays the other participants, the phone line and the media room in a thread's call. A request
 * picks the world that holds the thread, settles which user is meant, then runs one deed against
 * the running call. The call and its person are looked up only when a deed asks for them, since
 * `start` must work before there is a call. Deeds touch the call, its media room or both, and the
 * answer is a view of the call after the deed.
 */
import { type Call, callPerson, roomOf, roomPerson, runningCall } from "../data/calls.ts";
import { endInvite, inviteToCall } from "../data/changes/callInvites.ts";
import {
  endCall,
  failRecording,
  joinCall,
  leaveCall,
  muteOther,
  setAudioMuted,
  setPhone,
  setTranscription,
  speak,
} from "../data/changes/calls.ts";
import { worldWith } from "../data/spaces.ts";
import { callView } from "../data/views/calls.ts";
import { idOf } from "../server/patterns.ts";
import { type Call as Asked, Refusal, type Route, route } from "../server/route.ts";
import { needText, readChoice, readNumber, readObject, readText } from "./input.ts";

const DEEDS = [
  "start",
  "join",
  "leave",
  "speak",
  "mute",
  "hand",
  "end",
  "recording_failed",
  "agent_lost",
  "phone",
  "invite",
  "expire_invites",
  "room",
] as const;
const SPEAKS_MS = 3000;
const PHONE = { id: "sip_79001234567", name: "+7 900 123-45-67" };

/** What others do in the call of a thread. Answers with the call as it then is, null when there is none. */
function happenInCall({ body, params, world: asked }: Asked): unknown {
  const threadId = idOf(asked, params.thread ?? "");
  // The thread may live in another world than the one asked. Everything below must use the world
  // found here, or the call and its room would be looked for in the wrong place.
  const world = worldWith(asked, [threadId]);
  const thread = world?.threads.get(threadId);
  if (!world || !thread) throw new Refusal(404, "THREAD_NOT_FOUND");
  const deed = readChoice(body, "do", DEEDS);
  const named = readText(body, "user");
  // Somebody else than the one who sits before the screen.
  const other = thread.userIds.find((id) => id !== world.keys.get("owner")?.id) ?? "";
  // `named` is kept apart from `userId` because `end` passes on a user only when the request named
  // one, while the other deeds accept the default.
  const userId = named ? idOf(world, named) : other;
  // A function and not a value: `start` and `join` are for somebody who may not be in the call
  // yet, and an early lookup would refuse them with 404.
  const person = () => {
    const found = runningCall(world, thread).people.get(userId);
    if (!found) throw new Refusal(404, "PARTICIPANT_NOT_FOUND");
    return found;
  };
  const call = (): Call => runningCall(world, thread);
  const { mediaRooms } = world;
  const room = roomOf(world, thread);
  switch (deed) {
    case "start":
    case "join":
      joinCall(world, thread, callPerson(world, thread, userId));
      break;
    case "leave": {
      // The identity is taken before the person leaves, since `person()` searches the people of
      // the running call and may not find them afterwards. The media room needs it for the removal
      // below.
      const { identity } = roomPerson(world, person());
      leaveCall(world, call(), userId);
      mediaRooms.remove(room, identity);
      break;
    }
    case "speak":
      speak(
        world,
        call(),
        person(),
        readText(body, "text") ?? "Да-да, я слушаю.",
        readNumber(body, "ms") ?? SPEAKS_MS,
      );
      break;
    case "mute": {
      const by = readText(body, "by");
      // Anything but an explicit `false` mutes, a missing field included. With `by` the mute is
      // done by that other user, without it by the person themselves.
      const isMuted = body.muted !== false;
      if (by) muteOther(world, call(), person(), isMuted, idOf(world, by));
      else setAudioMuted(world, call(), person(), isMuted);
      break;
    }
    case "hand": {
      // Attribute values are turned into text, so `{ "raised": true }` is seated as `{ "raised":
      // "true" }`.
      const attributes = Object.entries(readObject(body, "attributes")).map(([name, value]) => [
        name,
        String(value),
      ]);
      // Seats the person under the identity `roomPerson` gives, with the attributes of this
      // request in place of those it returned.
      mediaRooms.seat(room, { ...roomPerson(world, person()), attributes: Object.fromEntries(attributes) });
      break;
    }
    case "end":
      endCall(world, call(), readText(body, "end_reason") ?? "reset_by_admin", named ? userId : null);
      break;
    case "recording_failed": {
      const kind = readChoice(body, "kind", ["audio", "video"]) ?? "audio";
      failRecording(world, call(), kind, readText(body, "reason") ?? "failed");
      break;
    }
    case "agent_lost":
      setTranscription(world, call(), false, null, "agent_lost");
      break;
    case "phone":
      setPhone(world, call(), PHONE, needText(body, "state"), readText(body, "reason") ?? null);
      break;
    case "invite":
      // `user` is required here: the default person from above isn't used as the one invited. The
      // invite goes out in the name of the call's initiator.
      inviteToCall(world, call(), call().initiatorId, idOf(world, needText(body, "user")));
      break;
    case "expire_invites":
      for (const invite of call().invites.values()) endInvite(world, call(), invite, "expired");
      break;
    case "room":
      // The media room alone: the call goes on without those who were in it.
      if (readText(body, "reason") === "removed")
        mediaRooms.remove(room, roomPerson(world, person()).identity);
      else mediaRooms.end(room);
      break;
    default:
      throw new Refusal(400, "INVALID_CONTROL", { message: `"do" must be one of ${DEEDS.join(", ")}` });
  }
  // Read afresh from the map, because the deed may have started or ended the call. A thread
  // without a call answers null, not an error.
  const after = world.calls.running.get(thread.id);
  return after ? callView(after) : null;
}

export const callSituations: Route[] = [route("POST", "/calls/:thread", happenInCall)];
