import type { ComponentType } from "react";
import { createBrowserRouter, Navigate, type RouteObject } from "react-router";
import { AppLayout } from "@/app/layout/AppLayout";
import { StartPlaceholder } from "@/app/layout/StartPlaceholder";
import { importWithRetry } from "@/shared/lib/react/lazyWithRetry";
import {
  PLACE_INVITE_ROUTE,
  STREAM_ANY_ROUTE,
  STREAM_CHAT_ROUTE,
  STREAM_SETTINGS_ROUTE,
  searchPath,
  settingsPath,
  TEAM_INVITE_ROUTE,
} from "@/shared/lib/routes/paths";
import { AppErrorPage } from "./AppErrorPage";
import { LegacyStreamsPathRedirect, LegacyWorkspacePathRedirect } from "./legacyRedirects";
import { withOrderedTransitions } from "./withOrderedTransitions";

const page = (load: () => Promise<{ default: ComponentType }>) => async () => ({
  Component: (await importWithRetry(load)).default,
});

const chatsPage = page(() => import("@/pages/chats/ChatsPage"));
const streamPage = page(() => import("@/pages/stream/StreamPage"));

const routes: RouteObject[] = [
  {
    Component: AppLayout,
    ErrorBoundary: AppErrorPage,
    children: [
      {
        ErrorBoundary: AppErrorPage,
        HydrateFallback: StartPlaceholder,
        children: [
          { path: "/login", lazy: page(() => import("@/pages/login/LoginEntryPage")) },
          {
            lazy: page(() => import("./TeamWorkspaceRoute")),
            children: [
              { path: "/", lazy: chatsPage },
              { path: "/chats/:chatId", lazy: chatsPage },
              { path: searchPath(), lazy: page(() => import("@/pages/mobile-search/MobileSearchPage")) },
              { path: STREAM_ANY_ROUTE, lazy: streamPage },
              { path: STREAM_SETTINGS_ROUTE, lazy: streamPage },
              { path: STREAM_CHAT_ROUTE, lazy: streamPage },
            ],
          },
          { path: TEAM_INVITE_ROUTE, lazy: page(() => import("@/pages/invite/TeamInvitePage")) },
          { path: PLACE_INVITE_ROUTE, lazy: page(() => import("@/pages/invite/PlaceInvitePage")) },
          { path: "/u/:userId", lazy: page(() => import("@/pages/person/PersonLinkPage")) },
          { path: "/stickers/:shortName", lazy: page(() => import("./StickerLinkPage")) },
          { path: "/me/*", element: <Navigate replace to="/" /> },
          {
            lazy: page(() => import("@/pages/settings/SettingsShell")),
            children: [
              { path: "/profile/:section?", lazy: page(() => import("@/pages/settings/ProfilePage")) },
            ],
          },
          { path: settingsPath(), lazy: page(() => import("@/pages/settings/SettingsHome")) },
          { path: "/streams/*", Component: LegacyStreamsPathRedirect },
          { path: "/team/*", Component: LegacyWorkspacePathRedirect },
          { path: "*", lazy: page(() => import("@/pages/not-found/NotFoundPage")) },
        ],
      },
    ],
  },
];

export const router = withOrderedTransitions(createBrowserRouter(routes));
