/*
 * Plays the simulated side of a call. Both ways in, calling somebody back and answering an invite,
 * seat the played person first and then start `talk`. That function runs once per scaled second
 * and passes its line counter and next speaking time on to itself, so no state is kept outside the
 * call.
 */
import { type Call, type CallInvite, type CallPerson, callPerson } from "../calls.ts";
import { inviteToCall } from "../changes/callInvites.ts";
import { joinCall, leaveCall, speak } from "../changes/calls.ts";
import type { Thread } from "../records.ts";
import type { World } from "../world.ts";

const SAID = [
  "Привет! Слышно меня?",
  "Я как раз смотрела новую витрину, вышло уютно.",
  "Давай начнём с корзины, там осталось две мелочи.",
  "Кнопку я бы сделала чуть крупнее.",
  "Да, согласна, так и запишем.",
  "Пекарни спрашивают, когда можно пробовать.",
  "Думаю, к пятнице успеем.",
  "Хорошо, тогда я соберу всё в одном чате.",
];

const SPEAKS_MS = 3500;
const PAUSE_MS = 5000;
const HANGS_UP_MS = 30_000;

const playedPerson = (world: World, thread: Thread, id: string) => ({
  ...callPerson(world, thread, id),
  isSeated: true,
});

/** Kira talks while somebody is there, and hangs up when she is alone or has stayed long enough. */
function talk(world: World, call: Call, kira: string, longestMs: number, said = 0, speaksAt = 0): void {
  // The loop ends here, without a new timer, once she is out of the call or the call is over.
  const me = call.people.get(kira);
  if (!me || call.ended) return;
  const { clock, script } = world;
  const now = clock.now();
  const isOther = (person?: CallPerson) => person && person.id !== kira && person.kind !== "agent";
  const isAlone = ![...call.people.values()].some(isOther);
  // Time is counted from the first time somebody else joined; with no such moment it counts as
  // zero.
  const since = call.moments.find(({ person, type }) => type === "joined" && isOther(person))?.at ?? now;
  // Alone, she stays while an invite is still pending. In company she leaves after `longestMs`,
  // which at speed 2 turns 30 seconds into 15; infinity never runs out.
  if (isAlone ? call.invites.size === 0 : now - since >= longestMs / script.speed) {
    leaveCall(world, call, kira);
    return;
  }
  const speaks = !isAlone && now >= speaksAt;
  if (speaks) speak(world, call, me, SAID[said % SAID.length] ?? "", SPEAKS_MS);
  // The line counter moves on only when something was said, so waiting skips no line.
  const next = speaks ? ([said + 1, now + PAUSE_MS] as const) : ([said, speaksAt] as const);
  world.later(1000 / script.speed, () => talk(world, call, kira, longestMs, ...next));
}

/** Calls the one who has asked for it, unless a call goes on there already. */
export function callBack(world: World, thread: Thread, kira: string, wanted: string): void {
  const call = joinCall(world, thread, playedPerson(world, thread, kira));
  inviteToCall(world, call, kira, wanted);
  talk(world, call, kira, HANGS_UP_MS);
}

/** Kira takes every call, and bots send their agents. */
export function answerCall(world: World, call: Call, invite: CallInvite): void {
  const kira = world.keys.get("kira")?.id;
  const { inviteeId, isBot } = invite;
  if (!isBot && inviteeId !== kira) return;
  world.later(2500 / world.script.speed, () => {
    // The invite may be gone after the delay, and then nobody joins.
    if (!call.invites.has(invite.id)) return;
    joinCall(world, call.thread, playedPerson(world, call.thread, inviteeId));
    // An agent is only seated; the talking loop belongs to Kira.
    if (!isBot) talk(world, call, inviteeId, Number.POSITIVE_INFINITY);
  });
}
