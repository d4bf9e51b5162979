import { askAhead, recallForStart, requestAccount, requestForStart } from "@/entities/users/request";
import { DEFAULT_TEAM_ID, getApiTarget } from "@/shared/config/apiBase";
import { ApiError } from "@/shared/lib/http/ApiError";
import { recordIn } from "@/shared/lib/http/answer";
import { findNew, makeOnce } from "@/shared/lib/http/makeOnce";
import { translate } from "@/shared/lib/i18n/translate";
import { loadTeamTokensAhead } from "@/shared/lib/session/teamTokens";
import { asRecord, parseList } from "@/shared/lib/wire/fields";
import { parseTeamListEntry, type TeamListEntry } from "./records";

/** The workspaces and their tokens: on a slow line each takes long, and would wait for the one before. */
export function askForTeamsAhead(): void {
  if (getApiTarget().kind === "fixed") return;
  askAhead("/teams");
  loadTeamTokensAhead();
}

export async function fetchTeams(): Promise<TeamListEntry[]> {
  if (getApiTarget().kind === "fixed") return [defaultTeam()];
  try {
    return parseTeams(await requestForStart("/teams"));
  } catch (error) {
    const isMissing = error instanceof ApiError && (error.status === 404 || error.status === 410);
    if (!isMissing) throw error;
    // Whoever had some has them still, and would be led into the first of them.
    if (recallTeams().length > 0) throw new Error("The workspaces aren't listed now", { cause: error });
    return [defaultTeam()];
  }
}

export const recallTeams = () => parseTeams(recallForStart("/teams"));

const parseTeams = (data: unknown) => parseList(asRecord(data)?.teams, parseTeamListEntry);

function defaultTeam(): TeamListEntry {
  const target = getApiTarget();
  return {
    id: DEFAULT_TEAM_ID,
    name: translate("Команда"),
    ...(target.kind === "fixed" && { server: target.host }),
  };
}

export async function createTeam(name: string): Promise<TeamListEntry> {
  const make = async () => {
    const data = await requestAccount("/teams", { method: "POST", body: { name } });
    return recordIn(data, parseTeamListEntry, "/teams");
  };
  const known = await fetchTeams().catch(() => null);
  return makeOnce(
    make,
    findNew(known, fetchTeams, (team) => team.name === name),
  );
}
