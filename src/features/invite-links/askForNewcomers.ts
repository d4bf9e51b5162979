/** Nobody tells when somebody has come by a link: where there is one, those who show its place ask so often. */
export const ASK_FOR_NEWCOMERS_MS = 15_000;
