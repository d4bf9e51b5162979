import {
  type Call,
  type CallPerson,
  callPerson,
  isVisitor,
  managesCall,
  mayJoinCall,
  roomOf,
  roomPerson,
  runningCall,
} from "../data/calls.ts";
import {
  endCall,
  joinCall,
  leaveCall,
  muteOther,
  sendDigits,
  setAudioMuted,
  setRecording,
  setTranscription,
} from "../data/changes/calls.ts";
import { personId } from "../data/memberNumbers.ts";
import type { Thread } from "../data/records.ts";
import { requireNoBlock } from "../data/rights.ts";
import type { World } from "../data/world.ts";
import { Refusal } from "../server/route.ts";
import { type PushHandler, PushRefusal, type TopicCall } from "../socket/topic.ts";

type Pushed = Parameters<PushHandler>[0];

/** The thread is named by the push: a call is steered from wherever its person is. */
function threadOf({ params, payload, userId, world }: Pushed): Thread {
  const thread = world.threads.get(String(payload.thread_id ?? params.thread));
  if (!thread || !mayJoinCall(world, thread, userId)) throw new PushRefusal("ACCESS_DENIED");
  return thread;
}

const callOf = (pushed: Pushed): Call => {
  const { call_id } = pushed.payload;
  return runningCall(pushed.world, threadOf(pushed), typeof call_id === "string" ? call_id : null);
};

function managedCall(pushed: Pushed): Call {
  const call = callOf(pushed);
  if (!managesCall(pushed.world, call, pushed.userId)) throw new PushRefusal("ACCESS_DENIED");
  return call;
}

function personIn({ people }: Call, id: string): CallPerson {
  const person = people.get(id);
  if (!person) throw new PushRefusal("PARTICIPANT_NOT_FOUND");
  return person;
}

const targetOf = (call: Call, { payload, world }: Pushed) =>
  personIn(call, String(personId(world, String(payload.user_id))));

/** With this a browser enters the media room. */
export function passInto(world: World, thread: Thread, userId: string) {
  const room = roomOf(world, thread);
  const token = world.mediaRooms.admit(room, roomPerson(world, callPerson(world, thread, userId)));
  return { token, ws_url: world.mediaRooms.url, room_name: room };
}

const kindOf = ({ payload }: Pushed) => (payload.kind === "video" ? "video" : "audio");

const pushes: Record<string, (pushed: Pushed) => unknown> = {
  call_join(pushed) {
    const { userId, world } = pushed;
    const thread = threadOf(pushed);
    requireNoBlock(world, thread, userId);
    joinCall(world, thread, callPerson(world, thread, userId));
    return passInto(world, thread, userId);
  },
  call_leave(pushed) {
    const call = pushed.world.calls.running.get(threadOf(pushed).id);
    if (call) leaveCall(pushed.world, call, pushed.userId);
  },
  call_set_audio_muted(pushed) {
    const call = callOf(pushed);
    setAudioMuted(pushed.world, call, personIn(call, pushed.userId), pushed.payload.muted === true);
  },
  call_participant_mute(pushed) {
    const call = managedCall(pushed);
    const isMuted = pushed.payload.muted !== false;
    muteOther(pushed.world, call, targetOf(call, pushed), isMuted, pushed.userId);
  },
  call_participant_kick(pushed) {
    const call = managedCall(pushed);
    leaveCall(pushed.world, call, targetOf(call, pushed).id, pushed.userId);
  },
  call_recording_start: (pushed) =>
    setRecording(pushed.world, managedCall(pushed), kindOf(pushed), true, pushed.userId),
  call_recording_stop: (pushed) =>
    setRecording(pushed.world, managedCall(pushed), kindOf(pushed), false, pushed.userId),
  call_transcription_start(pushed) {
    const call = managedCall(pushed);
    setTranscription(pushed.world, call, true, pushed.userId);
    return call.transcription;
  },
  call_transcription_stop: (pushed) =>
    setTranscription(pushed.world, managedCall(pushed), false, pushed.userId),
  call_end: (pushed) => endCall(pushed.world, managedCall(pushed), "reset_by_admin", pushed.userId),
  call_dtmf_send(pushed) {
    const call = callOf(pushed);
    sendDigits(pushed.world, call, call.people.get(pushed.userId), String(pushed.payload.digits));
  },
};

const GUEST_PUSHES = new Set(["call_join", "call_leave", "call_set_audio_muted"]);

export const callPushes: Record<string, PushHandler> = Object.fromEntries(
  Object.entries(pushes).map(([name, handle]) => [
    name,
    (pushed: Pushed) => {
      try {
        if (!GUEST_PUSHES.has(name) && isVisitor(pushed.world, threadOf(pushed), pushed.userId)) {
          throw new PushRefusal("ACCESS_DENIED");
        }
        return handle(pushed);
      } catch (error) {
        throw error instanceof Refusal ? new PushRefusal(error.code) : error;
      }
    },
  ]),
);

/** Whoever came by a link joins the thread's own topic for the call alone. */
export const visitsCall = ({ params, userId, world }: TopicCall): boolean => {
  const thread = world.threads.get(params.thread ?? "");
  return thread !== undefined && isVisitor(world, thread, userId);
};
