import { createBrowserRouter, type RouteObject } from "react-router";
import { AppLayout } from "@/app/layout/AppLayout";
import { StartPlaceholder } from "@/app/layout/StartPlaceholder";
import { inWorkspace, noteFirstEntry } from "@/entities/teams/workspaceEntry";
import { offers } from "@/shared/config/contours";
import { registerNextPath, registerShellNavigator } from "@/shared/lib/routes/appNavigationStore";
import {
  appsPath,
  marketPath,
  newStreamPath,
  PLACE_INVITE_ROUTE,
  STREAM_ANY_ROUTE,
  STREAM_CHAT_ROUTE,
  STREAM_SETTINGS_ROUTE,
  searchPath,
  settingsPath,
  TEAM_INVITE_ROUTE,
} from "@/shared/lib/routes/paths";
import { BackClosesLayers, hideFloor } from "@/shared/lib/routes/useCloseOnBack";
import { AppErrorPage } from "./AppErrorPage";
import { keepOwnWindow } from "./keepOwnWindow";
import { nearPage, page } from "./latePage";
import type { WALLET_PAGES } from "./walletPages";
import { withOrderedTransitions } from "./withOrderedTransitions";
import { withWorkspaces } from "./withWorkspaces";

const streamPage = nearPage(() => import("@/pages/stream/StreamPage"));
const walletPage = (name: keyof typeof WALLET_PAGES) =>
  page(async () => ({ default: (await import("./walletPages")).WALLET_PAGES[name] }));
const bridgePage = nearPage(() => import("@/pages/bridge/BridgePage"));
const installedAppPage = nearPage(() => import("@/pages/installed-app/InstalledAppPage"));

const routes: RouteObject[] = [
  // Outside of everything that is for people with an account.
  {
    path: "/call/:key",
    lazy: page(() => import("@/pages/call-join/CallJoinPage")),
    ErrorBoundary: AppErrorPage,
    HydrateFallback: () => null,
  },
  {
    element: (
      <>
        <BackClosesLayers />
        <AppLayout />
      </>
    ),
    ErrorBoundary: AppErrorPage,
    children: [
      {
        ErrorBoundary: AppErrorPage,
        HydrateFallback: StartPlaceholder,
        children: [
          { path: "/login", lazy: nearPage(() => import("@/pages/login/LoginEntryPage")) },
          {
            lazy: nearPage(() => import("./TeamWorkspaceRoute")),
            children: [
              { path: "/", lazy: nearPage(() => import("@/pages/home/HomePage")) },
              { path: "/chats/:chatId", lazy: nearPage(() => import("@/pages/chats/ChatsPage")) },
              { path: searchPath(), lazy: nearPage(() => import("@/pages/mobile-search/MobileSearchPage")) },
              { path: settingsPath(), lazy: nearPage(() => import("@/pages/settings/SettingsHome")) },
              { path: STREAM_ANY_ROUTE, lazy: streamPage },
              { path: newStreamPath(), lazy: nearPage(() => import("@/pages/new-stream/NewStreamPage")) },
              {
                path: STREAM_SETTINGS_ROUTE,
                lazy: nearPage(() => import("@/pages/stream/StreamSettingsPage")),
              },
              { path: STREAM_CHAT_ROUTE, lazy: streamPage },
              { path: appsPath(), lazy: nearPage(() => import("@/pages/mobile-apps/MobileAppsPage")) },
              { path: "/bridges/:bridgeId/:dialogId?", lazy: bridgePage },
              {
                path: "/channels/:channelId?/:chatId?",
                lazy: page(() => import("@/pages/channels/ChannelsPage")),
              },
              { path: "/agents/:agentId?/:view?", lazy: page(() => import("@/pages/agents/AgentsPage")) },
              { path: "/installed-apps/:appId", lazy: installedAppPage },
              { path: "/apps/installed/*", lazy: installedAppPage },
              { path: marketPath(), lazy: page(() => import("@/pages/market/MarketPage")) },
              { path: "/market/:appId", lazy: page(() => import("@/pages/market/MarketAppPage")) },
              {
                path: "/market/transfers/:offerId?",
                lazy: page(() => import("@/pages/app-transfers/AppTransfersPage")),
              },
              { path: "/apps/share/:key", lazy: page(() => import("@/pages/app-share/AppSharePage")) },
            ],
          },
          {
            path: "/agents/:agentId/window",
            lazy: page(() => import("@/pages/agent-window/AgentWindowPage")),
          },
          { path: TEAM_INVITE_ROUTE, lazy: page(() => import("@/pages/invite/TeamInvitePage")) },
          { path: PLACE_INVITE_ROUTE, lazy: page(() => import("@/pages/invite/PlaceInvitePage")) },
          { path: "/u/:userId", lazy: page(() => import("@/pages/person/PersonLinkPage")) },
          { path: "/stickers/:shortName", lazy: page(() => import("@/pages/sticker-link/StickerLinkPage")) },
          {
            path: "/me/*",
            // Only where there is a personal space it is a click away.
            lazy: (offers("personalSpace") ? nearPage : page)(
              () => import("@/pages/personal/PersonalSpacePage"),
            ),
          },
          {
            lazy: nearPage(() => import("@/pages/settings/SettingsShell")),
            children: [
              { path: "/profile/:section?", lazy: nearPage(() => import("@/pages/settings/ProfilePage")) },
              { path: "/billing", lazy: walletPage("wallet") },
              { path: "/billing/purchase", lazy: walletPage("purchase") },
              { path: "/billing/subscription", lazy: walletPage("subscription") },
              { path: "/billing/history", lazy: walletPage("history") },
              { path: "/billing/payments", lazy: walletPage("history") },
            ],
          },
          { path: "/billing/*", lazy: walletPage("return") },
          { path: "/streams/*", lazy: page(() => import("./LegacyStreamsRedirect")) },
          { path: "/team/*", lazy: page(() => import("./WorkspaceRedirect")) },
          { path: "*", lazy: page(() => import("@/pages/not-found/NotFoundPage")) },
        ],
      },
    ],
  },
];

/** The window of a call has none, though it loads this file too. */
export function startRouter() {
  hideFloor();
  noteFirstEntry();
  const router = keepOwnWindow(withWorkspaces(withOrderedTransitions(createBrowserRouter(routes))));
  registerShellNavigator((path, teamId) => router.navigate(path, { state: teamId && inWorkspace(teamId) }));
  registerNextPath(() => router.state.navigation.location?.pathname);
  return router;
}
