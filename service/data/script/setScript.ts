/*
 * Changes how a world's simulated people behave while it runs. What the change leaves out stays as
 * it was, and the resulting settings are returned in full.
 */
import type { World } from "../world.ts";
import { liveOn } from "./background.ts";
import { answerCall } from "./calls.ts";
import { hearAsBot, hearAsKira } from "./kira.ts";
import { hearButton, hearOutside } from "./outside.ts";

export interface ScriptChange {
  /** Кира and the bots answer. */
  answers?: boolean;
  /** The others talk among themselves. */
  background?: boolean;
  /** 2 = twice as fast. */
  speed?: number;
}

export function setScript(world: World, change: ScriptChange): Required<ScriptChange> {
  const { script } = world;
  // Zero and negative speeds are ignored, as delays are divided by this value. Timers already set
  // keep the delay they were given.
  if (change.speed && change.speed > 0) script.speed = change.speed;
  if (change.answers !== undefined) {
    script.answers = change.answers;
    // All three hear every message and decide for themselves whether it concerns them.
    script.hear = change.answers
      ? (...heard) => {
          hearAsKira(...heard);
          hearAsBot(...heard);
          hearOutside(...heard);
        }
      : null;
    script.press = change.answers ? hearButton : null;
    script.ring = change.answers ? answerCall : null;
  }
  // Asking for the state that is already on does nothing, which prevents a second chain of timers.
  if (change.background !== undefined && change.background !== script.background) {
    script.background = change.background;
    script.stopLife?.();
    if (change.background) liveOn(world);
  }
  return { answers: script.answers, background: script.background, speed: script.speed };
}
