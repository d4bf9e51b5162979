import type { ComponentType } from "react";
import { createBrowserRouter, Navigate } from "react-router";
import { AppLayout } from "@/app/layout/AppLayout";
import { StartPlaceholder } from "@/app/layout/StartPlaceholder";
import { importWithRetry } from "@/shared/lib/react/lazyWithRetry";
import { AppErrorPage } from "./AppErrorPage";
import { LegacyStreamsPathRedirect, LegacyWorkspacePathRedirect } from "./legacyRedirects";

const page = (load: () => Promise<{ default: ComponentType }>) => async () => ({
  Component: (await importWithRetry(load)).default,
});

const chatsPage = page(() => import("@/pages/chats/ChatsPage"));
const accountPage = page(() => import("@/pages/settings/AccountPage"));

export const router = createBrowserRouter([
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
            ],
          },
          { path: "/me/*", element: <Navigate replace to="/" /> },
          { path: "/profile", lazy: accountPage },
          { path: "/settings", lazy: accountPage },
          { path: "/streams/*", Component: LegacyStreamsPathRedirect },
          { path: "/team/*", Component: LegacyWorkspacePathRedirect },
          { path: "*", lazy: page(() => import("@/pages/not-found/NotFoundPage")) },
        ],
      },
    ],
  },
]);
