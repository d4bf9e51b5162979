import { DEFAULT_TEAM_ID } from "@/shared/config/apiBase";
import {
  exactId,
  filledText,
  listOf,
  number,
  type Parsed,
  personId,
  record,
  text,
  url,
} from "@/shared/lib/wire/record";

export type TeamListEntry = Parsed<typeof parseTeamListEntry>;
export const parseTeamListEntry = record({
  id: exactId("id"),
  name: text("name").or(""),
  avatarUrl: url("avatar_url").optional,
  /** Where the workspace has a server of its own. */
  server: text("server").optional,
});

export const hasDefaultTeam = (teams: readonly TeamListEntry[]) =>
  teams.some(({ id }) => id === DEFAULT_TEAM_ID);

const parseMember = record({
  /** The person's own id, not the number that the workspace gives its members. */
  id: personId("user_id"),
  name: text("name").or(""),
  role: text("role").or(""),
  avatarUrl: url("avatar_url").orNull,
});

/** A workspace as the sign-in service knows it. */
export type Team = Parsed<typeof parseTeam>;
export const parseTeam = record({
  id: exactId("id"),
  name: text("name").or(""),
  description: text("description").or(""),
  avatarUrl: url("avatar_url").orNull,
  members: listOf(parseMember)("members").or([]),
});

/** A link that lets people into the workspace. */
export type TeamInviteKey = Parsed<typeof parseTeamInviteKey>;
export const parseTeamInviteKey = record({
  key: filledText("key"),
  inviteUrl: filledText("invite_url", "link", "url"),
  expiresAt: number("expires_at").orNull,
});
