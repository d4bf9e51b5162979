/** What the session needs from the layers above; `app/start` sets it. Until then these do nothing. */
export interface SessionHooks {
  /**
   * `nextUserId`: who has just signed in. What he typed in a session that has expired stays for him. Ends when the
   * browser's databases are empty too.
   */
  resetAppState(nextUserId?: string | null): Promise<void>;
  wipeForJurisdictionSwitch(nextUserId?: string | null): Promise<void>;
  forgetActiveSavedAccount(): Promise<void>;
  /** Of the page on the screen, also when the list of workspaces is forgotten. */
  pageWorkspace(): string | null;
}

let current: SessionHooks = {
  async resetAppState() {},
  async wipeForJurisdictionSwitch() {},
  async forgetActiveSavedAccount() {},
  pageWorkspace: () => null,
};

export function setSessionHooks(hooks: SessionHooks): void {
  current = hooks;
}

export function getSessionHooks(): SessionHooks {
  return current;
}

const signOutSteps = new Set<() => Promise<void>>();

/** Work of other modules that every sign-out does before it clears anything. */
export function registerSignOutStep(step: () => Promise<void>): void {
  signOutSteps.add(step);
}

/** One step that fails does not keep the others from running. */
export async function runSignOutSteps(): Promise<void> {
  const results = await Promise.allSettled([...signOutSteps].map(async (step) => step()));
  for (const result of results) {
    if (result.status === "rejected") console.error("[authSession] sign-out step error:", result.reason);
  }
}
