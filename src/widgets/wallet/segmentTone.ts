const STRONGEST = ["bg-primary", "bg-primary/65", "bg-primary/35"];

/** For all that has no rank of its own, such as tokens without a term. */
export const REST_TONE = "bg-faint-foreground/50";

/** The larger a share of the whole, the stronger its colour. */
export const segmentTone = (rank: number) => STRONGEST[rank] ?? REST_TONE;
