const MAX_DIGITS = 15;

export const typedThreshold = (text: string) => text.replace(/\D/g, "").slice(0, MAX_DIGITS);

/** Null: none. */
export const thresholdOf = (digits: string) => (digits === "" ? null : Number(digits));
