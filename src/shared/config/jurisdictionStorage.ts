import { readLocal, removeLocal, writeLocal } from "../lib/storage/localStore";

const JURISDICTIONS = ["ru", "uz", "other"] as const;

/** A region of the service. */
export type Jurisdiction = (typeof JURISDICTIONS)[number];

export function isJurisdiction(value: unknown): value is Jurisdiction {
  return JURISDICTIONS.some((known) => known === value);
}

// The desktop host watches this key and turns its proxy to the region before the page's next request.
const CHOICE_KEY = "qlo.jurisdiction.v1";

export function readJurisdictionChoice(): Jurisdiction | null {
  const stored = readLocal(CHOICE_KEY);
  return isJurisdiction(stored) ? stored : null;
}

export function writeJurisdictionChoice(jurisdiction: Jurisdiction): void {
  writeLocal(CHOICE_KEY, jurisdiction);
}

export function clearJurisdictionChoice(): void {
  removeLocal(CHOICE_KEY);
}
