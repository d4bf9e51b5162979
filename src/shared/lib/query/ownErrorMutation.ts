/** For what shows its failure itself. Without a network it fails at once: nothing goes out later unasked. */
export const OWN_ERROR_MUTATION = { networkMode: "always", meta: { hasOwnErrorUi: true } } as const;
