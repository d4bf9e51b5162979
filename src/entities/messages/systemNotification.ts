import { asNonBlankText, asRecord, parseList } from "@/shared/lib/wire/fields";
import { kind, oneOf, type Parsed, record, whole } from "@/shared/lib/wire/record";

const MAX_ACTIONS = 3;
const words = kind(asNonBlankText);

export type SystemNotificationAction = Parsed<typeof parseAction>;
const parseAction = record({ id: words("id", "url"), label: words("label"), url: words("url") });

export type SystemNotification = Parsed<typeof parseSystemNotification>;
export const parseSystemNotification = record({
  category: oneOf(
    "SECURITY",
    "BILLING",
    "PRODUCT",
    "ACCOUNT",
    "APPLICATION",
    "OTHER",
  )("category").or("OTHER"),
  severity: oneOf("INFO", "WARNING", "CRITICAL")("severity").or("INFO"),
  title: words("title").orNull,
  actions: whole((wire) => parseList(wire.actions, parseAction).slice(0, MAX_ACTIONS)),
  dedupKey: words("dedup_key").orNull,
  data: kind(asRecord)("data").orNull,
});

/** How far the service is with rebuilding an installed app. */
export type ImageRebuildNotice = Parsed<typeof parseImageRebuild>;
const parseImageRebuild = record({
  installationId: words("installation_id").orNull,
  imageRebuildId: words("image_rebuild_id"),
  kind: words("kind"),
  state: words("state"),
  failureCode: words("failure_code").orNull,
});

/** Somebody offers an app to the viewer, or answered the viewer's offer. */
export type TransferOfferNotice = Parsed<typeof parseTransferOffer>;
const parseTransferOffer = record({ offerId: words("offer_id"), event: words("event") });

type Notification = SystemNotification | null | undefined;

export const readImageRebuildNotice = (notification: Notification): ImageRebuildNotice | null =>
  parseImageRebuild(applicationData(notification));

export const readTransferOfferNotice = (notification: Notification): TransferOfferNotice | null =>
  parseTransferOffer(applicationData(notification));

const applicationData = (notification: Notification) =>
  notification?.category === "APPLICATION" ? notification.data : null;
