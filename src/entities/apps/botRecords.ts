import { asFilledText, asRecord } from "@/shared/lib/wire/fields";
import {
  filledText,
  id,
  kind,
  listOf,
  memberId,
  type Parsed,
  record,
  time,
  url,
} from "@/shared/lib/wire/record";

export type AppPerson = Parsed<typeof parseAppPerson>;
export const parseAppPerson = record({
  id: id("id"),
  name: filledText("name").orNull,
  avatarUrl: url("avatar_url").orNull,
});

/** What a bot can do, in lower case. */
const botCapabilities = listOf((value) => asFilledText(asRecord(value)?.type)?.toLowerCase());

/** As its app's installation names it. Events tell only what has changed. */
export type AppBot = Parsed<typeof parseAppBot>;
export const parseAppBot = record({
  id: id("id"),
  name: filledText("name").optional,
  capabilities: botCapabilities("capabilities").optional,
  createdAt: time("created_date").optional,
});

const parseBotApp = record({
  id: id("id").orNull,
  appGlobalId: id("app_global_id").orNull,
  name: filledText("name").orNull,
  avatarUrl: url("avatar_url").orNull,
  owner: kind(parseAppPerson)("owner").orNull,
});

/** The bot of an installed app. */
export const parseDigitalUser = record({
  id: id("id"),
  name: filledText("name").orNull,
  /** Who installed it, where the app names no owner. */
  userId: memberId("user_id").orNull,
  app: kind(parseBotApp)("app").orNull,
  capabilities: botCapabilities("capabilities").or([]),
  createdAt: time("created_date", "created_at").orNull,
});
