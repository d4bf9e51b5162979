/** For what a dialog confirms: it shows a failure itself, and without a network it fails rather than waits. */
export const DIALOG_MUTATION = { networkMode: "always", meta: { hasOwnErrorUi: true } } as const;
