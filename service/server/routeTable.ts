import type { Route } from "./route.ts";
import { decodeSegment } from "./url.ts";

export type Api = NonNullable<Route["api"]> | "client-api" | "control";

interface Entry {
  route: Route;
  segments: string[];
}

/** Words before parameters, so that "/apps/installed" wins over "/apps/:app". */
function isBefore(a: Entry, b: Entry): number {
  const rank = (segment: string | undefined) =>
    segment === undefined ? 3 : segment === "**" ? 2 : segment.startsWith(":") ? 1 : 0;
  for (let at = 0; at < Math.max(a.segments.length, b.segments.length); at++) {
    const difference = rank(a.segments[at]) - rank(b.segments[at]);
    if (difference) return difference;
  }
  return 0;
}

const splitPath = (path: string) => path.split("/").filter(Boolean);

function readParams(wanted: string[], given: string[]): Record<string, string> | null {
  const isOpenEnded = wanted.at(-1) === "**";
  if (isOpenEnded ? given.length < wanted.length - 1 : given.length !== wanted.length) return null;
  const params: Record<string, string> = {};
  for (const [at, segment] of wanted.entries()) {
    if (segment === "**") break;
    const value = given[at] ?? "";
    if (segment.startsWith(":")) params[segment.slice(1)] = decodeSegment(value);
    else if (segment !== value) return null;
  }
  return params;
}

export class RouteTable {
  readonly #entries = new Map<string, Entry[]>();

  constructor(routes: readonly Route[], api?: Api) {
    for (const route of routes) {
      const key = `${api ?? route.api ?? "client-api"} ${route.method}`;
      const entries = this.#entries.get(key) ?? [];
      entries.push({ route, segments: splitPath(route.path) });
      this.#entries.set(key, entries);
    }
    for (const entries of this.#entries.values()) entries.sort(isBefore);
  }

  find(
    apis: readonly Api[],
    method: string,
    path: string,
  ): { route: Route; params: Record<string, string> } | null {
    const given = splitPath(path);
    for (const api of apis) {
      for (const { route, segments } of this.#entries.get(`${api} ${method}`) ?? []) {
        const params = readParams(segments, given);
        if (params) return { route, params };
      }
    }
    return null;
  }
}
