import { createHash, randomBytes, randomUUID } from "node:crypto";
import type { World } from "./world.ts";

export const newId = (): string => randomUUID();

export const newKey = () => randomBytes(18).toString("base64url");

type Numbering = Pick<World, "kind" | "nextNumber" | "seed">;

/** Streams, threads and workspaces have whole numbers for ids where there are several workspaces. */
export const newPlaceId = ({ kind, nextNumber }: Numbering): string =>
  kind === "registry" ? String(nextNumber()) : newId();

/** Above all numbers that are given out later. */
const FIRST_SEEDED = 100_000;

export function seededPlaceId({ kind, seed }: Numbering, name: string): string {
  const id = seededId(seed, name);
  return kind === "registry" ? String(FIRST_SEEDED + Number.parseInt(id.slice(0, 7), 16)) : id;
}

/** The same UUID for the same seed and name, in every run. */
export function seededId(seed: number, name: string): string {
  const hex = createHash("sha1").update(`${seed}:${name}`).digest("hex");
  return `${hex.slice(0, 8)}-${hex.slice(8, 12)}-4${hex.slice(13, 16)}-a${hex.slice(17, 20)}-${hex.slice(20, 32)}`;
}
