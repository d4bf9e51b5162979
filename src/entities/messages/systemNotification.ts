import { asNonBlankText, asRecord, isObject, parseList, type WireRecord } from "@/shared/lib/wire/fields";

const CATEGORIES = ["SECURITY", "BILLING", "PRODUCT", "ACCOUNT", "APPLICATION", "OTHER"] as const;
const SEVERITIES = ["INFO", "WARNING", "CRITICAL"] as const;
const MAX_ACTIONS = 3;

export interface SystemNotificationAction {
  id: string;
  label: string;
  url: string;
}

export interface SystemNotification {
  category: (typeof CATEGORIES)[number];
  severity: (typeof SEVERITIES)[number];
  title: string | null;
  actions: SystemNotificationAction[];
  dedupKey: string | null;
  data: WireRecord | null;
}

/** How far the service is with rebuilding an installed app. */
export interface ImageRebuildNotice {
  installationId: string | null;
  imageRebuildId: string;
  kind: string;
  state: string;
  failureCode: string | null;
}

/** Somebody offers an app to the viewer, or answered the viewer's offer. */
export interface TransferOfferNotice {
  offerId: string;
  event: string;
}

export function parseSystemNotification(value: unknown): SystemNotification | null {
  if (!isObject(value)) return null;
  return {
    category: CATEGORIES.find((category) => category === value.category) ?? "OTHER",
    severity: SEVERITIES.find((severity) => severity === value.severity) ?? "INFO",
    title: asNonBlankText(value.title),
    actions: parseList(value.actions, parseAction).slice(0, MAX_ACTIONS),
    dedupKey: asNonBlankText(value.dedup_key),
    data: asRecord(value.data),
  };
}

export function readImageRebuildNotice(
  notification: SystemNotification | null | undefined,
): ImageRebuildNotice | null {
  const data = applicationData(notification);
  const imageRebuildId = asNonBlankText(data?.image_rebuild_id);
  const kind = asNonBlankText(data?.kind);
  const state = asNonBlankText(data?.state);
  if (!imageRebuildId || !kind || !state) return null;
  return {
    installationId: asNonBlankText(data?.installation_id),
    imageRebuildId,
    kind,
    state,
    failureCode: asNonBlankText(data?.failure_code),
  };
}

export function readTransferOfferNotice(
  notification: SystemNotification | null | undefined,
): TransferOfferNotice | null {
  const data = applicationData(notification);
  const offerId = asNonBlankText(data?.offer_id);
  const event = asNonBlankText(data?.event);
  return offerId && event ? { offerId, event } : null;
}

function applicationData(notification: SystemNotification | null | undefined): WireRecord | null {
  return notification?.category === "APPLICATION" ? notification.data : null;
}

function parseAction(value: unknown): SystemNotificationAction | null {
  const wire = asRecord(value);
  const label = asNonBlankText(wire?.label);
  const url = asNonBlankText(wire?.url);
  return label && url ? { id: asNonBlankText(wire?.id) ?? url, label, url } : null;
}
