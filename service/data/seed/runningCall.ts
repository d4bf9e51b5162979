/*
 * Puts a call in progress into the demo world. It seats the given people in the thread's media
 * room, enters them in the call's records and lists the call as running. The call's message is
 * written after that, so the read marks at the end cover it too.
 */
import { callPerson, newCall, roomOf, roomPerson } from "../calls.ts";
import { showCall } from "../changes/callFiles.ts";
import type { Thread } from "../records.ts";
import { threadState } from "../states.ts";
import { MINUTE, type Seeding } from "./seeding.ts";

/** A call that these people have begun a while ago. */
export function seedRunningCall(seeding: Seeding, thread: Thread, keys: string[]): void {
  const { now, world } = seeding;
  const [starter = ""] = keys;
  const startedAt = now - 7 * MINUTE;
  const call = newCall(seeding.id(`call ${thread.id}`), thread, seeding.person(starter), startedAt);
  for (const [turn, key] of keys.entries()) {
    const person = { ...callPerson(world, thread, seeding.person(key)), isSeated: true };
    call.people.set(person.id, person);
    call.everybody.set(person.id, person);
    // The joins stand 20 seconds apart: the third key enters 40 seconds after the start.
    call.moments.push({ type: "joined", at: startedAt + turn * 20_000, person });
    world.mediaRooms.seat(roomOf(world, thread), roomPerson(world, person));
  }
  call.seq = keys.length;
  world.calls.running.set(thread.id, call);
  const said = { type: "call", text: "Звонок идёт" };
  showCall(call, seeding.write(thread, seeding.user(starter), startedAt, said));
  seeding.settle(thread);
  for (const id of thread.userIds) threadState(thread, id).reads.push({ sequence: thread.log.head, at: now });
}
