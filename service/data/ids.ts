import { createHash, randomBytes, randomUUID } from "node:crypto";

export const newId = (): string => randomUUID();

export const newKey = () => randomBytes(18).toString("base64url");

/** The same UUID for the same seed and name, in every run. */
export function seededId(seed: number, name: string): string {
  const hex = createHash("sha1").update(`${seed}:${name}`).digest("hex");
  return `${hex.slice(0, 8)}-${hex.slice(8, 12)}-4${hex.slice(13, 16)}-a${hex.slice(17, 20)}-${hex.slice(20, 32)}`;
}
