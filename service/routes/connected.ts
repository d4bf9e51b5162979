import type { Json } from "../data/records.ts";
import { accessDenied } from "../data/rights.ts";
import { type Call, Refusal } from "../server/route.ts";
import { textOf } from "./input.ts";

/** What a workspace connects from a catalog: channels and agents. */
export type Catalog = readonly (readonly [id: string, name: string, description: string])[];

export const catalogView = (catalog: Catalog): Json[] =>
  catalog.map(([id, name, description]) => ({ id, name, description, logo: null }));

export function kindOf(value: unknown, catalog: Catalog): string {
  const kind = catalog.find(([id]) => id === value);
  if (!kind) throw new Refusal(400, "UNKNOWN_TYPE");
  return kind[0];
}

export function contentOf({ body }: Call, known = { name: "", description: "" }) {
  const name = (textOf(body.name) ?? known.name).trim();
  if (!name) throw new Refusal(400, "NAME_REQUIRED");
  return { name, description: (textOf(body.description) ?? known.description).trim() };
}

export function requireWorkspaceAdmin({ world, userId }: Call): void {
  const role = world.roles.get(userId);
  if (role !== "OWNER" && role !== "ADMIN") throw accessDenied();
}
