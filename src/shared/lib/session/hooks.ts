/** What the session needs from the layers above; `app/start` sets it. Until then these do nothing. */
export interface SessionHooks {
  resetAppState(): void;
  wipeForJurisdictionSwitch(): Promise<void>;
  forgetActiveSavedAccount(): Promise<void>;
}

let current: SessionHooks = {
  resetAppState() {},
  async wipeForJurisdictionSwitch() {},
  async forgetActiveSavedAccount() {},
};

export function setSessionHooks(hooks: SessionHooks): void {
  current = hooks;
}

export function getSessionHooks(): SessionHooks {
  return current;
}

const signOutSteps = new Set<() => Promise<void>>();

/** Work that a sign-out does first, while the tokens are still valid. */
export function registerSignOutStep(step: () => Promise<void>): void {
  signOutSteps.add(step);
}

/** Each step is on its own: one that fails does not keep the others from running. */
export async function runSignOutSteps(): Promise<void> {
  await Promise.allSettled([...signOutSteps].map(async (step) => step()));
}
