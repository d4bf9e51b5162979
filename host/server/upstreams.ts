import { API_ORIGINS, AUTH_ORIGINS, WEB_HOSTS } from "../../src/shared/config/deployment.ts";
import { BUILD_ENV, type BuildEnv } from "./buildEnv.ts";

const JURISDICTIONS = ["ru", "uz"] as const;
/** A region with servers that the application can reach. */
export type JurisdictionId = (typeof JURISDICTIONS)[number];
export const DEFAULT_JURISDICTION: JurisdictionId = "ru";

interface Upstream {
  authOrigin: string;
  clientOrigin: string;
  /** The page whose requests these servers accept. */
  originHeader: string;
}

const PUBLIC_ORIGIN = `https://${WEB_HOSTS.main}`;
const TEST_ORIGIN = `https://${WEB_HOSTS.test}`;
// The test stand has one region only.
const TEST_UPSTREAM = {
  authOrigin: TEST_ORIGIN,
  clientOrigin: API_ORIGINS.ruTest,
  originHeader: TEST_ORIGIN,
};

const UPSTREAMS_BY_ENV: Record<BuildEnv, Record<JurisdictionId, Upstream>> = {
  production: {
    ru: { authOrigin: AUTH_ORIGINS.ru, clientOrigin: API_ORIGINS.ru, originHeader: PUBLIC_ORIGIN },
    uz: { authOrigin: AUTH_ORIGINS.uz, clientOrigin: API_ORIGINS.uz, originHeader: PUBLIC_ORIGIN },
  },
  develop: { ru: TEST_UPSTREAM, uz: TEST_UPSTREAM },
};

export function normalizeJurisdiction(value: unknown): JurisdictionId {
  return JURISDICTIONS.find((known) => known === value) ?? DEFAULT_JURISDICTION;
}

export function originHeaderFor(jurisdiction: JurisdictionId, env = BUILD_ENV): string {
  return UPSTREAMS_BY_ENV[env][jurisdiction].originHeader;
}

interface ProxyRule {
  prefix: string;
  target: string;
  basePath: string;
  ws: boolean;
}

export function buildRules(jurisdiction: JurisdictionId, env = BUILD_ENV): ProxyRule[] {
  const upstreams = UPSTREAMS_BY_ENV[env];
  const { authOrigin, clientOrigin } = upstreams[jurisdiction];
  const rule = (prefix: string, target: string, basePath = "/api/v1"): ProxyRule => ({
    prefix,
    target,
    basePath,
    ws: prefix.endsWith("-ws"),
  });
  return [
    rule("/auth-api", authOrigin),
    // Whoever signs in may have to ask the other region, whatever the current one is.
    ...JURISDICTIONS.map((id) => rule(`/auth-api-${id}`, upstreams[id].authOrigin)),
    rule("/client-api", clientOrigin),
    rule("/client-ws", clientOrigin),
    rule("/global-users-api", clientOrigin, "/api/global_users/v1"),
  ];
}

export interface Route {
  target: string;
  path: string;
}

/** Where a request of a page goes; null when it is for the application's own files. */
export function resolveUpstream(rawUrl: string, rules: ProxyRule[]): Route | null {
  const [path = ""] = rawUrl.split("?", 1);
  const rule = rules.find(({ prefix }) => path === prefix || path.startsWith(`${prefix}/`));
  if (!rule) return null;
  return {
    target: rule.ws ? rule.target.replace(/^http/, "ws") : rule.target,
    path: rule.basePath + rawUrl.slice(rule.prefix.length),
  };
}
