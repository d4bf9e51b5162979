import type { StagePerson } from "./people";

/**
 * In which order people stand beside a large picture, where the first `room` of them are in sight: who shows a screen,
 * then the others as they stood. Whoever speaks out of sight comes before these, and the last who is silent makes room.
 */
export function placesBeside(
  people: readonly StagePerson[],
  room: number,
  before: readonly string[] = [],
): StagePerson[] {
  const showing = people.filter(({ picture }) => picture?.screen);
  const known = before.flatMap((id) => people.find((person) => person.id === id) ?? []);
  const others = [...new Set([...known, ...people])].filter((person) => !showing.includes(person));
  const free = Math.max(0, room - showing.length);
  let seen = others.slice(0, free);
  const unseen = others.slice(free);
  for (const [at, speaker] of unseen.entries()) {
    const silent = seen.findLast((person) => !isSpeaking(person));
    if (!silent) break;
    if (!isSpeaking(speaker)) continue;
    seen = [speaker, ...seen.filter((person) => person !== silent)];
    unseen[at] = silent;
  }
  return [...showing, ...seen, ...unseen];
}

const isSpeaking = ({ picture }: StagePerson) => picture?.isSpeaking ?? false;
