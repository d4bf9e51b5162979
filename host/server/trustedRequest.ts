import type { IncomingMessage } from "node:http";

const LOCAL_HOST = /^(127\.0\.0\.1|localhost|\[::1\])(:\d+)?$/i;
const OWN_SITES: unknown[] = [undefined, "same-origin", "none"];

/**
 * Any page in the user's browser can reach this server. A browser tells when another site asks, and which name it
 * was led here by.
 */
export function isTrustedRequest({ headers }: Pick<IncomingMessage, "headers">): boolean {
  return LOCAL_HOST.test(headers.host ?? "") && OWN_SITES.includes(headers["sec-fetch-site"]);
}
