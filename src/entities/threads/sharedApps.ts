import { asList, asNumber, asRecord, asText } from "@/shared/lib/wire/fields";

/** An app that somebody shared into the conversation: an installation of his, or a card of the catalogue. */
interface SharedAppItem {
  kind: "INSTALLATION_SHARE" | "CATALOG_APP";
  appGlobalId: string;
  name: string | null;
  avatarUrl: string | null;
  shareKey: string | null;
  shareLinkActive: boolean | null;
  /** The message that shared it. */
  messageId: string;
  createdDate: number;
}

type AppIdentity = Pick<SharedAppItem, "kind" | "appGlobalId" | "shareKey">;

function parseSharedAppItem(value: unknown): SharedAppItem | null {
  const wire = asRecord(value);
  const kind = readKind(wire?.kind);
  const appGlobalId = asText(wire?.app_global_id);
  const messageId = asText(wire?.message_id);
  if (!wire || !kind || !appGlobalId || !messageId) return null;
  const shareKey = kind === "INSTALLATION_SHARE" ? asText(wire.share_key) || null : null;
  if (kind === "INSTALLATION_SHARE" && !shareKey) return null;
  return {
    kind,
    appGlobalId,
    name: asText(wire.name) || null,
    avatarUrl: asText(wire.avatar_url) || null,
    shareKey,
    shareLinkActive: typeof wire.share_link_active === "boolean" ? wire.share_link_active : null,
    messageId,
    createdDate: asNumber(wire.created_date) ?? 0,
  };
}

function sharedAppKey({ kind, appGlobalId, shareKey }: AppIdentity): string {
  return kind === "INSTALLATION_SHARE" ? `share:${shareKey ?? ""}` : `catalog:${appGlobalId}`;
}

/** Both changes work on the list as the service sent it, and give null when they change nothing. */
export function addSharedApp(apps: unknown, added: unknown): unknown[] | null {
  const app = parseSharedAppItem(added);
  return app && [added, ...withoutApp(apps, sharedAppKey(app))];
}

export function removeSharedApp(apps: unknown, removed: unknown): unknown[] | null {
  const wire = asRecord(removed);
  const kind = readKind(wire?.kind);
  if (!kind) return null;
  const identity = {
    kind,
    appGlobalId: asText(wire?.app_global_id) ?? "",
    shareKey: asText(wire?.share_key),
  };
  return withoutApp(apps, sharedAppKey(identity));
}

function withoutApp(apps: unknown, key: string): unknown[] {
  return asList(apps).filter((item) => {
    const app = parseSharedAppItem(item);
    return !app || sharedAppKey(app) !== key;
  });
}

function readKind(value: unknown): SharedAppItem["kind"] | null {
  return value === "INSTALLATION_SHARE" || value === "CATALOG_APP" ? value : null;
}
