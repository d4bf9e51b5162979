/** Journeys that say nothing about the client in Firefox: the reason, and their names. */
export const LEFT_OUT: Record<string, string[]> = {};
