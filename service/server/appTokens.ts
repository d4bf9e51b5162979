import { randomUUID } from "node:crypto";
import { appRole, type Installation } from "../data/apps.ts";
import type { World } from "../data/world.ts";
import { readToken, signToken } from "./jwt.ts";

const LIFE_S = 3600;

/** What an app learns of who has opened it. It opens nothing but this one app. */
export function issueAppToken({ clock }: World, installation: Installation, userId: string) {
  const exp = Math.floor(clock.now() / 1000) + LIFE_S;
  const token = signToken({
    user_id: userId,
    exp,
    jti: randomUUID(),
    use: "app",
    installation: installation.id,
  });
  const expires_at = new Date(exp * 1000).toISOString();
  return { token, expires_at, user_role: appRole(installation, userId) };
}

/** Whoever shows the token, while he still has the app. */
export function readAppViewer({ clock, people }: World, installation: Installation, token: string) {
  const claims = readToken(token);
  if (claims?.use !== "app" || claims.installation !== installation.id) return null;
  const role = appRole(installation, claims.user_id);
  const person = people.get(claims.user_id);
  return role && person && claims.exp * 1000 > clock.now()
    ? { id: person.id, name: person.name, role }
    : null;
}
