import { createHmac } from "node:crypto";

export interface Claims {
  user_id: string;
  /** Seconds. */
  exp: number;
  jti: string;
  [name: string]: unknown;
}

// Always the same, so that a browser stays signed in when the service is started anew. It guards only the demo.
const KEY = "the demo world";

const encode = (value: unknown) => Buffer.from(JSON.stringify(value)).toString("base64url");
const sign = (text: string) => createHmac("sha256", KEY).update(text).digest("base64url");

export function signToken(claims: Claims): string {
  const text = `${encode({ alg: "HS256", typ: "JWT" })}.${encode(claims)}`;
  return `${text}.${sign(text)}`;
}

/** The claims of a token that was signed here, whether it has expired or not. */
export function readToken(token: string): Claims | null {
  const [header, claims, signature] = token.split(".");
  if (!header || !claims || signature !== sign(`${header}.${claims}`)) return null;
  return JSON.parse(Buffer.from(claims, "base64url").toString()) as Claims;
}

/** A query that proves, until `expires`, that the service gave out this path of the media port. */
export function signPath(path: string, expires: number): string {
  return `X-Amz-Expires-At=${expires}&X-Amz-Signature=${sign(`${path} ${expires}`)}`;
}

export function isSignedPath(path: string, query: URLSearchParams, now: number): boolean {
  const expires = Number(query.get("X-Amz-Expires-At"));
  return expires > now && query.get("X-Amz-Signature") === sign(`${path} ${expires}`);
}
