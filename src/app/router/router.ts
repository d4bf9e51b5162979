import { createBrowserRouter, useRouteError } from "react-router";
import { SessionLayout } from "./SessionLayout";

/** Hands the failure of a page to the error boundary around the whole client. */
function RouteError(): never {
  throw useRouteError();
}

export const router = createBrowserRouter([
  {
    Component: SessionLayout,
    ErrorBoundary: RouteError,
    HydrateFallback: () => null,
    children: [
      {
        path: "/login",
        lazy: async () => ({ Component: (await import("@/pages/login/LoginEntryPage")).default }),
      },
      { path: "*", lazy: async () => ({ Component: (await import("./AccountPage")).AccountPage }) },
    ],
  },
]);
