/** Deletes now what could still be undone. */
export function commitPendingDeletes(): void {}
