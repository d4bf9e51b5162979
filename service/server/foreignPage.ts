import type { IncomingMessage } from "node:http";

/** Browsers let any page post to this machine, but name that page. Programs and people who type an address name none. */
export function isFromForeignPage({ headers: { host, origin } }: IncomingMessage): boolean {
  return origin !== undefined && origin.replace(/^https?:\/\//, "") !== host;
}
