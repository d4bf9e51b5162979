import { isDesktopApp } from "../lib/desktop/bridge";
import {
  type ApiTarget,
  contourForJurisdiction,
  getCurrentContour,
  isLocalHost,
  offers,
  pageHost,
} from "./contours";
import { ORCHESTRATOR_ORIGINS } from "./deployment";
import type { Jurisdiction } from "./jurisdictionStorage";
import { firstTeamServerOrigin, getTeamServerOrigin } from "./teamServers";

/**
 * Bases have no slash at the end; callers add paths that begin with one. A local page, as also the desktop
 * application shows it, reaches every server through its own origin, where a proxy chooses the region.
 */
const isLocalPage = isLocalHost(pageHost());

/** The desktop application's pages are local ones too, so the host says nothing about where one belongs. */
export function getOrchestratorOrigin(): string {
  const { production, test } = ORCHESTRATOR_ORIGINS;
  return getCurrentContour().isProduction ? production : test;
}

export function getApiTarget(): ApiTarget {
  const { api } = getCurrentContour();
  return isLocalPage && api.kind === "fixed" ? { kind: "fixed", host: "", prefix: "/client-api" } : api;
}

export function getAuthApiBase(): string {
  return isLocalPage ? "/auth-api" : authApiBaseAt(getCurrentContour().authBase);
}

/** For signing in to a region that is not chosen yet. */
export function getAuthApiBaseFor(jurisdiction: Jurisdiction): string {
  if (!isLocalPage) return authApiBaseAt(contourForJurisdiction(jurisdiction).authBase);
  return isDesktopApp() && jurisdiction !== "other" ? `/auth-api-${jurisdiction}` : "/auth-api";
}

export function getTeamApiBase(teamId: string): string {
  if (isLocalPage) return "/client-api";
  return teamOrigin(teamId) + getCurrentContour().api.prefix;
}

/** The only workspace where there are no others. */
export const DEFAULT_TEAM_ID = "default";

/** Under an address that workspaces share only the token says which is meant: the access token leads to the first one. */
export function needsOwnToken(teamId: string): boolean {
  const isOneOfSeveral = getApiTarget().kind === "registry" && teamId !== DEFAULT_TEAM_ID;
  return isOneOfSeveral && getTeamApiBase(teamId) === getTeamApiBase("");
}

export function getClientSocketBase(teamId: string): string {
  if (isLocalPage) return "/client-ws";
  return toWebSocketOrigin(teamOrigin(teamId)) + getCurrentContour().api.prefix;
}

export function getChannelsSocketBase(teamId: string): string {
  return isLocalPage ? "/channels-ws" : `${toWebSocketOrigin(teamOrigin(teamId))}/api/channels/v1`;
}

export function getGlobalUsersApiBase(): string {
  return isLocalPage ? "/global-users-api" : `${globalUsersOrigin()}/api/global_users/v1`;
}

export function getGlobalUsersSocketBase(): string {
  return isLocalPage ? "/global-users-ws" : `${toWebSocketOrigin(globalUsersOrigin())}/api/global_users/v1`;
}

/** Plain sockets only go to servers on the local network. */
export function toWebSocketOrigin(url: string): string {
  if (url.startsWith("https://")) return `wss://${url.slice("https://".length)}`;
  if (!url.startsWith("http://")) return url;
  const rest = url.slice("http://".length);
  const host = rest.split(/[/:]/, 1)[0] ?? "";
  return `${isLocalHost(host) ? "ws" : "wss"}://${rest}`;
}

/** Empty, so that the base is relative to the page, while the workspace's server is unknown. */
function teamOrigin(teamId: string): string {
  const { api } = getCurrentContour();
  return api.kind === "fixed" ? api.host : (getTeamServerOrigin(teamId) ?? "");
}

function globalUsersOrigin(): string {
  if (!offers("personalSpace")) return "";
  return getCurrentContour().globalUsersHost ?? firstTeamServerOrigin() ?? "";
}

function authApiBaseAt(origin: string): string {
  return `${origin.replace(/\/+$/, "")}/api/v1`;
}
