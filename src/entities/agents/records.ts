import { parseBody } from "@/shared/lib/http/answer";
import { parseLocalizedTexts, pickLocalizedText } from "@/shared/lib/i18n/localizedTexts";
import { isHttpUrl } from "@/shared/lib/safeUrl";
import { asFilledText, asRecord, parseList } from "@/shared/lib/wire/fields";
import {
  exactId,
  filledText,
  id,
  kind,
  listOf,
  type Parsed,
  record,
  text,
  time,
  whole,
} from "@/shared/lib/wire/record";
import { normalizeWireId } from "@/shared/lib/wire/wireId";

/** The first of its frames that leads anywhere. Some services send the list as text. */
function readFrameUrl(frames: unknown): string | null {
  const list = typeof frames === "string" ? parseBody(frames) : frames;
  return parseList(list, (frame) => asFilledText(asRecord(frame)?.link))[0] ?? null;
}

const ADDRESSES = ["setting_url", "setting_url_template"] as const;
const webAddress = kind((value) => {
  const address = asFilledText(value);
  // Any other would open something on this device.
  return address && isHttpUrl(address) ? address : null;
});

const AGENT = {
  id: id("id"),
  /** What kind of agent the catalog calls it. */
  kindId: exactId("agent_global_id", "id"),
  name: text("name").or(""),
  description: text("description").or(""),
  /** Where it is set up, on a site of its own. */
  settingUrl: webAddress(...ADDRESSES).orNull,
  /** The page that it is used on, if it has one. */
  appUrl: whole((wire) => readFrameUrl(wire.iframes) ?? filledText(...ADDRESSES).take(wire)).orNull,
};

/** A helper that the workspace has taken from the catalog. */
export type Agent = Parsed<typeof parseAgent>;
export const parseAgent = record(AGENT);

export type AgentDetails = Parsed<typeof parseAgentDetails>;
export const parseAgentDetails = record({
  ...AGENT,
  adminIds: listOf((value) => normalizeWireId(asRecord(value)?.id))("user_admins").or([]),
});

const localized = kind(parseLocalizedTexts);

/** What can be taken from the catalog. */
export type AgentKind = Parsed<typeof parseAgentKind>;
export const parseAgentKind = record({
  id: exactId("id"),
  name: localized("name").orNull,
  description: localized("description").orNull,
  /** Who has put it there. */
  creatorId: whole(({ created_user }) => normalizeWireId(asRecord(created_user)?.id)).orNull,
});

export const agentKindName = ({ name, id }: AgentKind): string => pickLocalizedText(name) ?? id;

/** What the builder knows of an agent that it has made. */
export type BuiltApp = Parsed<typeof parseBuiltApp>;
export const parseBuiltApp = record({
  name: text("name").or(""),
  /** "ready", "building", "stopped" … */
  status: text("status").or("ready"),
  hasPage: whole(({ has_ui }) => has_ui === 1),
  url: filledText("iframe_src", "frontend_url").orNull,
  /** The page opens without a token. */
  isPublic: whole(({ access }) => access === "public"),
  /** As which kind of agent workspaces take it. */
  kindId: exactId("marketplace_agent_id").orNull,
  about: filledText("about_md").orNull,
});

/** Lets its reader into the page of an agent. */
export type AgentToken = Parsed<typeof parseAgentToken>;
export const parseAgentToken = record({
  kindId: exactId("agent_id"),
  token: filledText("token"),
  expiresAt: time("expires_at").or(0),
});
