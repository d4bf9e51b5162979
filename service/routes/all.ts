import type { Route } from "../server/route.ts";
import { agentRoutes } from "./agents.ts";
import { appPageRoutes } from "./appPages.ts";
import { appSharingRoutes } from "./appSharing.ts";
import { appRoutes } from "./apps.ts";
import { appsLayoutRoutes } from "./appsLayout.ts";
import { billingRoutes } from "./billing.ts";
import { bridgeRoutes } from "./bridges.ts";
import { callLinkRoutes } from "./callLinks.ts";
import { callRoutes } from "./calls.ts";
import { channelRoutes } from "./channels.ts";
import { chatRoutes } from "./chats.ts";
import { contactRoutes } from "./contacts.ts";
import { digitalUserRoutes } from "./digitalUsers.ts";
import { documentRoutes } from "./documents.ts";
import { folderRoutes } from "./folders.ts";
import { inviteKeyRoutes } from "./inviteKeys.ts";
import { messageRoutes } from "./messages.ts";
import { overviewRoutes } from "./overview.ts";
import { paymentRoutes } from "./payments.ts";
import { peopleRoutes } from "./people.ts";
import { personalRoutes } from "./personal.ts";
import { placeStateRoutes } from "./places.ts";
import { relationRoutes } from "./relations.ts";
import { searchRoutes } from "./search.ts";
import { signedFileRoutes } from "./signedFiles.ts";
import { stickerRoutes } from "./stickers.ts";
import { streamRoutes } from "./streams.ts";
import { streamThreadRoutes } from "./streamThreads.ts";
import { subscriptionRoutes } from "./subscription.ts";
import { threadBasicRoutes } from "./threads.ts";
import { transferOfferRoutes } from "./transferOffers.ts";
import { uploadRoutes } from "./uploads.ts";

export const routes: Route[] = [
  ...overviewRoutes,
  ...peopleRoutes,
  ...digitalUserRoutes,
  ...threadBasicRoutes,
  ...messageRoutes,
  ...placeStateRoutes,
  ...folderRoutes,
  ...streamRoutes,
  ...streamThreadRoutes,
  ...chatRoutes,
  ...inviteKeyRoutes,
  ...documentRoutes,
  ...contactRoutes,
  ...searchRoutes,
  ...relationRoutes,
  ...signedFileRoutes,
  ...uploadRoutes,
  ...stickerRoutes,
  ...personalRoutes,
  ...bridgeRoutes,
  ...callRoutes,
  ...callLinkRoutes,
  ...channelRoutes,
  ...agentRoutes,
  ...appRoutes,
  ...appSharingRoutes,
  ...appsLayoutRoutes,
  ...transferOfferRoutes,
  ...appPageRoutes,
  ...billingRoutes,
  ...paymentRoutes,
  ...subscriptionRoutes,
];
