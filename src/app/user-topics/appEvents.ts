import type { QueryClient } from "@tanstack/react-query";
import { transferOffersCache } from "@/entities/app-transfers/cache";
import { parseAppBot } from "@/entities/apps/botRecords";
import { installedAppsCache } from "@/entities/apps/cache";
import { isGivenUp } from "@/entities/apps/mutations";
import { useOpenAppStore } from "@/entities/apps/openAppStore";
import { parseInstallationPatch } from "@/entities/apps/records";
import { noteFailed, noteReady } from "@/entities/apps/wakeStore";
import { parseAppsLayoutEnvelope } from "@/entities/apps-layout/api";
import { applyRemoteAppsLayout, readAppsLayout } from "@/entities/apps-layout/store";
import { billingCache } from "@/entities/billing/cache";
import {
  APP_INSTALLATION_EVENT_NAMES,
  APP_TRANSFER_EVENT_NAMES,
  APP_TRANSFER_EVENTS,
  APP_WAKE_EVENT_NAMES,
  APP_WAKE_EVENTS,
  APPS_LAYOUT_UPDATED,
  APP_INSTALLATION_EVENTS as EVENTS,
} from "@/shared/lib/addresses/appEvents";
import { translate } from "@/shared/lib/i18n/translate";
import { requestPathOpen } from "@/shared/lib/routes/appNavigationStore";
import { marketTransferPath } from "@/shared/lib/routes/paths";
import { appToast } from "@/shared/lib/toast";
import { asRecord } from "@/shared/lib/wire/fields";
import type { MemberId } from "@/shared/lib/wire/ids";
import { flag, id, kind, listOf, memberId, number, oneOf, record } from "@/shared/lib/wire/record";
import { normalizeWireId } from "@/shared/lib/wire/wireId";
import { report } from "./userTopic";

/** Where an event of `apps:user` came from. */
interface AppsTopic {
  client: QueryClient;
  teamId: string;
  /** Null while it isn't known yet. */
  viewerId: MemberId | null;
}

const parseIds = record({
  appId: id("app_id").optional,
  offerId: id("offer_id").optional,
  userId: memberId("user_id").optional,
  userIds: listOf(normalizeWireId)("user_ids").or([]),
});
type Ids = NonNullable<ReturnType<typeof parseIds>>;
const NO_IDS: Ids = { userIds: [] };

const parseAppSettings = record({
  lowBalanceThreshold: number("low_balance_threshold").nullable,
  startsAfterTopUp: flag("auto_start_after_top_up").optional,
  allowsAddingBots: flag("allow_adding_digital_users").optional,
});
const parseUpdate = record({ patch: kind(parseInstallationPatch)("installation") });
const parseBotUpdate = record({ bot: kind(parseAppBot)("digital_user") });
const parseTransferEnd = record({ result: oneOf("SUCCEEDED", "FAILED")("result") });

const TRANSFER_ENDS = {
  SUCCEEDED: ["success", "Передача завершена", "Передача завершена: «{{name}}»"],
  FAILED: ["error", "Передача не удалась", "Передача не удалась: «{{name}}»"],
} as const;

/** What `apps:user` tells, into the caches of apps and into those that are open. */
export function applyAppsEvent(topic: AppsTopic, event: string, payload: unknown): void {
  const ids = parseIds(payload) ?? NO_IDS;
  if (APP_WAKE_EVENT_NAMES.has(event)) wakeEnded(topic, event, ids);
  else if (event === APPS_LAYOUT_UPDATED) layoutChanged(payload);
  else if (APP_TRANSFER_EVENT_NAMES.has(event)) offerChanged(topic, event, ids, payload);
  else if (APP_INSTALLATION_EVENT_NAMES.has(event)) installationChanged(topic, event, ids, payload);
}

function layoutChanged(payload: unknown): void {
  const envelope = parseAppsLayoutEnvelope(payload) ?? parseAppsLayoutEnvelope(asRecord(payload)?.data);
  if (envelope) {
    applyRemoteAppsLayout(envelope);
    return;
  }
  report("useInstalledAppsRealtime: apps_layout_updated без раскладки", {});
  void readAppsLayout();
}

function wakeEnded({ client }: AppsTopic, event: string, { appId }: Ids): void {
  if (!appId) {
    report("useInstalledAppsRealtime: пробуждение без app_id", { event });
  } else if (event === APP_WAKE_EVENTS.ready) {
    noteReady(appId);
  } else {
    noteFailed(appId);
    void installedAppsCache.refetchDetailNow(client, appId);
  }
}

function offerChanged({ client, teamId }: AppsTopic, event: string, { offerId }: Ids, payload: unknown) {
  if (!offerId) {
    report("useInstalledAppsRealtime: событие передачи без offer_id", { event });
    transferOffersCache.refetchAllSoon(client);
    return;
  }
  transferOffersCache.refetchListsSoon(client);
  transferOffersCache.refetchOfferSoon(client, offerId);
  if (event !== APP_TRANSFER_EVENTS.finished) return;
  const result = parseTransferEnd(payload)?.result;
  if (result === "SUCCEEDED") transferOffersCache.refreshAfterTransfer(client, teamId);
  if (result) tellTransferEnd(client, offerId, result);
}

function tellTransferEnd(client: QueryClient, offerId: string, result: "SUCCEEDED" | "FAILED"): void {
  const offer = transferOffersCache.findOffer(client, offerId);
  if (!offer) return;
  const items = offer.kind === "CARDS" ? offer.cards : offer.installations;
  const name = items.flatMap((item) => item.name || []).join(", ");
  const [kind, nameless, named] = TRANSFER_ENDS[result];
  appToast.withAction(kind, name ? translate(named, { name }) : translate(nameless), {
    action: {
      label: translate("Открыть"),
      onClick: () => requestPathOpen(marketTransferPath(offerId), null),
    },
  });
}

function installationChanged(topic: AppsTopic, event: string, ids: Ids, payload: unknown): void {
  const { client, teamId, viewerId } = topic;
  const { appId } = ids;
  installedAppsCache.refetchOverviewSoon(client, teamId);
  billingCache.refetchUpcomingSoon(client);
  if (!appId) {
    report("useInstalledAppsRealtime: событие без читаемого app_id", { event });
    installedAppsCache.refetchInstalledSoon(client);
    return;
  }
  const { events } = installedAppsCache;
  switch (event) {
    case EVENTS.shared:
    case EVENTS.shareRevoked:
      shareChanged(topic, event, appId, ids.userId);
      return;
    case EVENTS.removed:
      forgetInstallation(client, appId);
      installedAppsCache.refetchShareLinksSoon(client);
      installedAppsCache.refetchCatalogSoon(client);
      useOpenAppStore.getState().close(appId);
      break;
    case EVENTS.installed:
      installedAppsCache.refetchCatalogSoon(client);
      break;
    case EVENTS.updated: {
      const patch = parseUpdate(payload)?.patch;
      if (patch) events.installationUpdated(client, appId, patch);
      else report("useInstalledAppsRealtime: app_updated без объекта installation", { appId });
      break;
    }
    case EVENTS.balanceSettingsUpdated:
    case EVENTS.digitalUsersSettingsUpdated:
      events.installationUpdated(client, appId, parseAppSettings(payload) ?? {});
      break;
    case EVENTS.digitalUserUpdated: {
      const bot = parseBotUpdate(payload)?.bot;
      if (bot) events.digitalUserUpdated(client, appId, bot);
      break;
    }
    case EVENTS.accessUpdated:
      installedAppsCache.refetchShareUsersSoon(client, appId);
      if (!viewerId || ids.userIds.includes(viewerId)) {
        installedAppsCache.refetchRoleSoon(client, appId);
      }
  }
  installedAppsCache.refetchInstalledSoon(client);
}

function shareChanged(
  { client, viewerId }: AppsTopic,
  event: string,
  appId: string,
  userId: MemberId | undefined,
): void {
  installedAppsCache.refetchShareLinksSoon(client);
  const isViewer = userId !== undefined && userId === viewerId;
  if (!userId) {
    report("useInstalledAppsRealtime: share-событие без читаемого user_id", { event, appId });
  }
  if (!isViewer) installedAppsCache.refetchShareUsersSoon(client, appId);
  // Somebody else's right changes nothing in the viewer's own list.
  if (isViewer || !userId || !viewerId) installedAppsCache.refetchInstalledSoon(client);
  if (!isViewer) return;
  if (event === EVENTS.shared) {
    installedAppsCache.refetchRoleSoon(client, appId);
    return;
  }
  forgetInstallation(client, appId);
  const { target, close } = useOpenAppStore.getState();
  close(appId);
  if (target?.appId === appId && !isGivenUp(appId)) appToast.info(translate("Доступ к приложению отозван"));
}

function forgetInstallation(client: QueryClient, appId: string): void {
  installedAppsCache.events.installationRemoved(client, appId);
  installedAppsCache.removeShareUsers(client, appId);
  installedAppsCache.removeToken(client, appId);
  installedAppsCache.removeRole(client, appId);
}
