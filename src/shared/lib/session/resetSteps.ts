/**
 * `work` ends what still runs, like uploads and calls, while the connections stand; `state`, after them, forgets what
 * is known of the session; `typed` what the user has written and not sent, which outlives a session that has expired.
 */
type ResetStage = "work" | "state" | "typed";

/** May go on after it returned, when a database is to be emptied. */
type ResetStep = () => unknown;

const steps: Record<ResetStage, Set<ResetStep>> = {
  work: new Set(),
  state: new Set(),
  typed: new Set(),
};

/** Modules that keep anything of the signed-in user say here how to forget it, once, when they load. */
export function registerResetStep(step: ResetStep, stage: ResetStage = "state"): void {
  steps[stage].add(step);
}

export const resetStepsOf = (stage: ResetStage): readonly ResetStep[] => [...steps[stage]];
