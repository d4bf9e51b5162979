/*
 * Reads typed fields from the loosely typed body of a control and refuses wrong ones with a 400
 * that names the field. The `read` functions treat null like a missing field, and `needText` and
 * `readChoice` build on `readText`.
 */
import { Refusal } from "../server/route.ts";

type Body = Record<string, unknown>;

const wrong = (name: string, wanted: string) =>
  new Refusal(400, "INVALID_CONTROL", { message: `"${name}" must be ${wanted}` });

/** A number too: some records call their ids so. */
export function readText(body: Body, name: string): string | undefined {
  // 7 becomes "7"; a boolean or an object is refused.
  const given = body[name] ?? undefined;
  const value = typeof given === "number" ? String(given) : given;
  if (value !== undefined && typeof value !== "string") throw wrong(name, "a text");
  return value;
}

export function readNumber(body: Body, name: string): number | undefined {
  const value = body[name] ?? undefined;
  if (value !== undefined && typeof value !== "number") throw wrong(name, "a number");
  return value;
}

export function needText(body: Body, name: string): string {
  const value = readText(body, name);
  // An empty text is refused here, though `readText` lets it through.
  if (!value) throw wrong(name, "a text");
  return value;
}

export function readChoice<T extends string>(body: Body, name: string, choices: readonly T[]): T | undefined {
  const value = readText(body, name);
  const choice = choices.find((known) => known === value);
  // A missing field gives undefined, which leaves the default or the refusal to the caller.
  if (value !== undefined && !choice) throw wrong(name, `one of ${choices.join(", ")}`);
  return choice;
}

export function readObject(body: Body, name: string): Body {
  // Arrays need their own check, because `typeof` calls them objects too.
  const value = body[name] ?? {};
  if (typeof value !== "object" || Array.isArray(value)) throw wrong(name, "an object");
  return value as Body;
}
