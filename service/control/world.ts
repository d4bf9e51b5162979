/*
 * Steers the demo world as a whole: its reset and restart, its clock, its sessions and its
 * features. Handlers read optional settings from the body and pass them to the service or change
 * the world's own clock and set of missing features.
 */
import { FEATURES } from "../data/features.ts";
import type { World } from "../data/world.ts";
import { type Call, Refusal, type Route, route } from "../server/route.ts";
import type { Service } from "../server/service.ts";
import { needText, readChoice, readNumber } from "./input.ts";

const describe = ({ clock, keys, kind, seed }: World) => ({
  kind,
  seed,
  now: clock.now(),
  keys: Object.fromEntries(keys),
});

export function worldControls(service: Service): Route[] {
  function reset({ body }: Call) {
    const { kind, script, seed } = service.options;
    // What the body leaves out keeps its value from the service's present options, so an empty
    // body repeats the same kind, seed and script.
    service.reset({
      kind: readChoice(body, "kind", ["fixed", "registry"]) ?? kind,
      seed: readNumber(body, "seed") ?? seed,
      script: typeof body.script === "boolean" ? body.script : script,
    });
    // Read from the service again, as the call still carries the world from before the reset.
    return describe(service.world);
  }

  function signIn({ body, world }: Call) {
    const person = service.personOf(needText(body, "user"));
    return service.accounts.issue(person.id, world.clock.now(), {
      access_life_s: readNumber(body, "access_life_s"),
      refresh_life_s: readNumber(body, "refresh_life_s"),
    });
  }

  function setClock({ body, world: { clock } }: Call) {
    const [set, advance] = [readNumber(body, "set"), readNumber(body, "advance")];
    if (body.frozen === true) clock.freeze();
    if (body.frozen === false) clock.resume();
    // Set goes before advance, so that with both in one body the advance counts from the moment
    // just set.
    if (set !== undefined) clock.set(set);
    if (advance !== undefined) clock.advance(advance);
    return { now: clock.now() };
  }

  function restart({ body }: Call) {
    service.restart(readNumber(body, "down_ms") ?? 0);
  }

  function setFeatures({ body, world: { missingFeatures } }: Call) {
    for (const [name, isOn] of Object.entries(body)) {
      const feature = FEATURES.find((known) => known === name);
      if (!feature) throw new Refusal(400, "UNKNOWN_FEATURE", { message: `No feature "${name}"` });
      // The set holds what is switched off, hence switching on deletes from it.
      if (isOn) missingFeatures.delete(feature);
      else missingFeatures.add(feature);
    }
    return Object.fromEntries(FEATURES.map((name) => [name, !missingFeatures.has(name)]));
  }

  return [
    route("GET", "/world", ({ world }) => describe(world)),
    route("POST", "/reset", reset),
    route("POST", "/session", signIn),
    route("POST", "/clock", setClock),
    route("POST", "/restart", restart),
    route("PUT", "/features", setFeatures),
  ];
}
