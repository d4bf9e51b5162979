import { isHttpUrl, parseUrl } from "@/shared/lib/safeUrl";
import type { PersonId } from "@/shared/lib/wire/ids";

/** Of the page on which an agent is set up, beside the one on which it is used. */
export function agentSettingsUrl(appUrl: string): string | null {
  const url = parseUrl(appUrl, location.origin);
  if (!url) return null;
  url.pathname = `${url.pathname.replace(/\/$/, "")}/settings`;
  return url.href;
}

interface FrameReader {
  token?: string | null;
  teamId: string;
  agentId: string;
  userId: PersonId | null;
}

/** Tells the page who looks at it. Null for an address that is none of a page. */
export function agentFrameUrl(address: string, reader: FrameReader | null): string | null {
  const url = parseUrl(address, location.origin);
  if (!url || !isHttpUrl(url.href)) return null;
  if (!reader) return url.href;
  const { token, teamId, agentId, userId } = reader;
  if (token) url.searchParams.set("agent_token", token);
  for (const [name, value] of Object.entries({ team_id: teamId, agent_id: agentId, user_id: userId })) {
    if (value && !url.searchParams.get(name)) url.searchParams.set(name, value);
  }
  return url.href;
}

/** Where an agent is set up, in a tab of its own. */
export const openAgentSetup = (address: string) => window.open(address, "_blank", "noopener,noreferrer");
