import {
  type AgentId,
  asAgentId,
  asPersonalChatId,
  type PersonalChatId,
  type StreamId,
  type ThreadId,
  toStreamId,
  toThreadId,
} from "../wire/ids";
import { normalizeWireId } from "../wire/wireId";

function stripQueryAndHash(path: string): string {
  return path.replace(/[?#].*$/s, "");
}

export function routeSegments(path: string): string[] {
  return stripQueryAndHash(path).split("/").filter(Boolean);
}

/** Also when it is that very place. Ids are the same in either case. */
export const isPathInside = (path: string, place: string) =>
  `${path}/`.toLowerCase().startsWith(`${place}/`.toLowerCase());

/** Digits or a UUID. Words such as "new" stand in the same place of an address and are no ids. */
export function isRouteId(text: string): boolean {
  return /^(\d+|[\da-f-]{36})$/i.test(text);
}

export function isAgentWindowPath(path: string): boolean {
  const [kind, agent, view, ...rest] = routeSegments(path);
  return kind === "agents" && agent !== undefined && view === "window" && rest.length === 0;
}

export function isProfileOrBillingPath(path: string): boolean {
  const [section] = routeSegments(path);
  return section === "profile" || section === "billing";
}

/** The ids stand as in the address, still encoded. */
export interface StreamLocation {
  streamId: string;
  threadId: string | null;
  settings: boolean;
}

export function parseStreamLocation(path: string): StreamLocation | null {
  const [kind, streamId, child, threadId] = routeSegments(path);
  if (!streamId || streamId === "new") return null;
  if (kind !== "streams" && (kind !== "teams" || streamId === "keys")) return null;
  const threadsWord = kind === "teams" ? "chats" : "threads";
  return {
    streamId,
    threadId: child === threadsWord ? (threadId ?? null) : null,
    settings: child === "settings",
  };
}

export interface ThreadRoute {
  /** Paths don't name it, addresses that leave the page do: see `toPageAddress`. */
  teamId?: string;
  streamId: StreamId;
  threadId: ThreadId;
}

export function parseThreadRoute(path: string): ThreadRoute | null {
  const segments = routeSegments(path);
  if (segments.length !== 4) return null;
  const [kind, second = "", third = "", fourth = ""] = segments;
  if ((kind === "teams" && third === "chats") || (kind === "streams" && third === "threads")) {
    return threadRoute(second, fourth);
  }
  return kind === "team" ? threadRoute(third, fourth, second) : null;
}

function threadRoute(streamId: string, threadId: string, teamId?: string): ThreadRoute | null {
  if (!isRouteId(streamId) || !isRouteId(threadId)) return null;
  return { teamId, streamId: toStreamId(streamId), threadId: toThreadId(threadId) };
}

export type AgentRoute = { teamId?: string } & ({ agentGlobalId: string } | { agentClientId: AgentId });

export function parseAgentRoute(path: string): AgentRoute | null {
  const segments = routeSegments(path);
  const teamId = segments.length === 4 && segments[0] === "team" ? segments[1] : undefined;
  const [kind, id, ...rest] = teamId === undefined ? segments : segments.slice(2);
  if (!id || rest.length > 0) return null;
  if (kind === "apps") return /^\d+$/.test(id) || id === "new" ? null : { teamId, agentGlobalId: id };
  if (kind !== "agents" || !isRouteId(id)) return null;
  return { teamId, agentClientId: asAgentId(id.toLowerCase()) };
}

/** The personal chat of an address like "/me/chats/5". */
export function parsePersonalChatRoute(path: string): PersonalChatId | null {
  const [space, section, chat, ...rest] = routeSegments(path);
  const id = normalizeWireId(chat);
  if (space !== "me" || section !== "chats" || rest.length > 0 || !id || !isRouteId(id)) return null;
  return asPersonalChatId(id);
}
