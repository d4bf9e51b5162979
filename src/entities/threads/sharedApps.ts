import { asFilledText } from "@/shared/lib/wire/fields";
import {
  filledText,
  flag,
  number,
  oneOf,
  type Parsed,
  record,
  text,
  url,
  whole,
} from "@/shared/lib/wire/record";

const appKind = oneOf("INSTALLATION_SHARE", "CATALOG_APP")("kind");

/** An app that somebody shared into the conversation: an installation of his, or a card of the catalogue. */
export type SharedAppItem = Parsed<typeof parseSharedAppItem>;
export const parseSharedAppItem = record({
  kind: appKind,
  appGlobalId: filledText("app_global_id"),
  name: filledText("name").orNull,
  avatarUrl: url("avatar_url").orNull,
  /** Of an installation alone, which needs it. */
  shareKey: whole((wire) =>
    wire.kind === "INSTALLATION_SHARE" ? (asFilledText(wire.share_key) ?? undefined) : null,
  ),
  shareLinkActive: flag("share_link_active").orNull,
  /** The message that shared it. */
  messageId: filledText("message_id"),
  createdDate: number("created_date").or(0),
});

type AppIdentity = Pick<SharedAppItem, "kind" | "appGlobalId" | "shareKey">;
const parseIdentity = record({
  kind: appKind,
  appGlobalId: text("app_global_id").or(""),
  shareKey: text("share_key").orNull,
});

function sharedAppKey({ kind, appGlobalId, shareKey }: AppIdentity): string {
  return kind === "INSTALLATION_SHARE" ? `share:${shareKey ?? ""}` : `catalog:${appGlobalId}`;
}

const withoutApp = (apps: readonly SharedAppItem[], gone: AppIdentity) =>
  apps.filter((app) => sharedAppKey(app) !== sharedAppKey(gone));

/** Both changes give null when they change nothing. */
export function addSharedApp(apps: readonly SharedAppItem[], added: unknown): SharedAppItem[] | null {
  const app = parseSharedAppItem(added);
  return app && [app, ...withoutApp(apps, app)];
}

export function removeSharedApp(apps: readonly SharedAppItem[], removed: unknown): SharedAppItem[] | null {
  const app = parseIdentity(removed);
  return app && withoutApp(apps, app);
}
