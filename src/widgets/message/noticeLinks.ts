import {
  readImageRebuildNotice,
  readTransferOfferNotice,
  type SystemNotification,
  type SystemNotificationAction,
} from "@/entities/messages/systemNotification";
import { offers } from "@/shared/config/contours";
import { translate } from "@/shared/lib/i18n/translate";
import {
  chatPath,
  marketTransferPath,
  profilePath,
  streamChatPath,
  streamPath,
} from "@/shared/lib/routes/paths";
import {
  billingHistoryPath,
  paymentsPath,
  purchasePath,
  subscriptionPath,
  walletPath,
} from "@/shared/lib/routes/walletPaths";

export type NoticeLink =
  | { kind: "internal"; path: string }
  | { kind: "external"; url: string }
  | { kind: "app"; installationId: string }
  | { kind: "unsupported" };

const UNSUPPORTED: NoticeLink = { kind: "unsupported" };
const open = (path: string): NoticeLink => ({ kind: "internal", path });

/** The buttons of a notice: its own actions, then what it is about. */
export function noticeButtons(
  notification: SystemNotification,
): { id: string; label: string; link: NoticeLink }[] {
  const { actions, category, dedupKey } = notification;
  const installationId = readImageRebuildNotice(notification)?.installationId;
  const offerId = readTransferOfferNotice(notification)?.offerId;
  const isRenewal = ({ id }: SystemNotificationAction) => category === "BILLING" && id === "renew";
  const isOfSubscription = category === "BILLING" && dedupKey?.startsWith("billing:subscription:");

  const linkOf = (action: SystemNotificationAction): NoticeLink => {
    if (isRenewal(action)) return open(subscriptionPath());
    return installationId && action.id === "open"
      ? { kind: "app", installationId }
      : resolveNoticeLink(action.url);
  };
  const buttons = actions.map((action) => ({ id: action.id, label: action.label, link: linkOf(action) }));
  if (offerId && offers("apps")) {
    const link = open(marketTransferPath(offerId));
    buttons.push({ id: "offer", label: translate("Открыть предложение"), link });
  }
  if (isOfSubscription && !actions.some(isRenewal)) {
    buttons.push({ id: "subscription", label: translate("Подписка"), link: open(subscriptionPath()) });
  }
  return buttons;
}

/** Where an action of a notice leads: out by https, or by "app:" to a page of this client. */
export function resolveNoticeLink(url: string): NoticeLink {
  if (!URL.canParse(url)) return UNSUPPORTED;
  const { protocol, href, hostname, pathname } = new URL(url);
  if (protocol === "https:") return { kind: "external", url: href };
  if (protocol !== "app:") return UNSUPPORTED;
  try {
    return resolveAppLinkPath([hostname, ...pathname.split("/")].map(decodeURIComponent).filter(Boolean));
  } catch {
    return UNSUPPORTED;
  }
}

const WALLET_PAGES = new Map([
  ["purchase", purchasePath()],
  ["payments", paymentsPath()],
  ["history", billingHistoryPath()],
  ["subscription", subscriptionPath()],
]);

function resolveAppLinkPath([place, id = "", part, partId]: string[]): NoticeLink {
  switch (place) {
    case "chats":
      return id ? open(chatPath(id)) : UNSUPPORTED;
    case "streams":
      if (!id) return UNSUPPORTED;
      return open(part === "threads" && partId ? streamChatPath(id, partId) : streamPath(id));
    case "billing":
      return open(WALLET_PAGES.get(id) ?? walletPath());
    case "profile":
    case "settings":
      return open(profilePath());
    default:
      return UNSUPPORTED;
  }
}
