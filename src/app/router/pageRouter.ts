import { type ComponentType, createElement } from "react";
import {
  type DataRouteMatch,
  type DataRouteObject,
  type DataRouter,
  IDLE_NAVIGATION,
  type Location,
  matchRoutes,
  NavigationType,
  type NonIndexRouteObject,
  type RouterNavigateOptions,
  type RouterState,
  type RouterSubscriber,
  resolvePath,
  type To,
  UNSAFE_createBrowserHistory,
} from "react-router";

export interface PageRoute
  extends Pick<NonIndexRouteObject, "path" | "element" | "Component" | "ErrorBoundary" | "HydrateFallback"> {
  lazy?: () => Promise<{ Component: ComponentType }>;
  children?: PageRoute[];
}

type RouterUpdate = Parameters<RouterSubscriber>[1];

/**
 * Switches between pages that have no loaders, actions or blockers: those make up half of what the library's own routers
 * weigh. Until the next page's code is there the one before stays, in the address too.
 */
export function createPageRouter(pages: PageRoute[]): DataRouter {
  const history = UNSAFE_createBrowserHistory();
  const subscribers = new Set<RouterSubscriber>();
  const manifest: Record<string, DataRouteObject> = {};
  /** Going back slides where going there did. */
  const slides = new Set<string>();
  let lastNavigation = 0;

  function toRoute({ children, ErrorBoundary, HydrateFallback, ...page }: PageRoute): DataRouteObject {
    const route: DataRouteObject = {
      ...page,
      id: String(Object.keys(manifest).length),
      errorElement: ErrorBoundary && createElement(ErrorBoundary),
      hydrateFallbackElement: HydrateFallback && createElement(HydrateFallback),
    };
    manifest[route.id] = route;
    route.children = children?.map(toRoute);
    return route;
  }
  const routes = pages.map(toRoute);
  const matchesAt = (location: Location): DataRouteMatch[] => matchRoutes(routes, location) ?? [];
  const isLoaded = ({ route }: DataRouteMatch) => !route.lazy;

  const firstMatches = matchesAt(history.location);
  let state: RouterState = {
    historyAction: history.action,
    location: history.location,
    matches: firstMatches,
    initialized: firstMatches.every(isLoaded),
    renderFallback: !firstMatches.every(isLoaded),
    restoreScrollPosition: null,
    preventScrollReset: false,
    navigation: IDLE_NAVIGATION,
    revalidation: "idle",
    loaderData: {},
    actionData: null,
    errors: null,
    fetchers: new Map(),
    blockers: new Map(),
  };

  /** What failed to load, by the page that shows it. */
  async function loadPages(matches: DataRouteMatch[]): Promise<RouterState["errors"]> {
    const loads = matches.map(async ({ route }) => {
      if (typeof route.lazy === "function") Object.assign(route, await route.lazy(), { lazy: undefined });
    });
    const results = await Promise.allSettled(loads);
    const failed = results.findIndex(({ status }) => status === "rejected");
    const result = results[failed];
    if (result?.status !== "rejected") return null;
    const boundary = matches.slice(0, failed + 1).findLast(({ route }) => route.errorElement);
    return { [boundary?.route.id ?? "0"]: result.reason };
  }

  async function open(
    historyAction: NavigationType,
    location: Location,
    { viewTransition, flushSync = false }: RouterNavigateOptions = {},
  ): Promise<void> {
    lastNavigation += 1;
    const navigation = lastNavigation;
    const matches = matchesAt(location);
    // At once where nothing is to be loaded: whoever asks for the address next finds the new one.
    const errors = matches.every(isLoaded) ? null : await loadPages(matches);
    if (navigation !== lastNavigation) return;

    if (historyAction === NavigationType.Push) history.push(location, location.state);
    if (historyAction === NavigationType.Replace) history.replace(location, location.state);

    const currentLocation = state.location;
    const from = currentLocation.pathname;
    const to = location.pathname;
    if (viewTransition) slides.add(`${from} ${to}`);
    const isBack = historyAction === NavigationType.Pop && state.initialized;
    const isSliding =
      viewTransition || (isBack && (slides.has(`${from} ${to}`) || slides.has(`${to} ${from}`)));

    state = { ...state, historyAction, location, matches, errors, initialized: true, renderFallback: false };
    const update: RouterUpdate = { deletedFetchers: [], newErrors: errors, flushSync };
    if (isSliding) update.viewTransitionOpts = { currentLocation, nextLocation: location };
    for (const subscriber of subscribers) subscriber(state, update);
  }

  async function navigate(to: To | number | null, options: RouterNavigateOptions = {}): Promise<void> {
    if (typeof to === "number") return history.go(to);
    const path = resolvePath(to ?? "", state.location.pathname);
    const location: Location = {
      // Once more: what was encoded may begin with two slashes now, and lead to another site.
      ...resolvePath(history.encodeLocation(path)),
      state: options.state ?? null,
      key: crypto.randomUUID(),
      mask: undefined,
    };
    await open(options.replace ? NavigationType.Replace : NavigationType.Push, location, options);
  }

  const router: Partial<DataRouter> = {
    basename: "/",
    future: {},
    window,
    routes,
    manifest,
    get state() {
      return state;
    },
    subscribe(subscriber) {
      subscribers.add(subscriber);
      // The first page may have been loaded before anybody listened.
      subscriber(state, { deletedFetchers: [], newErrors: null, flushSync: false });
      return () => subscribers.delete(subscriber);
    },
    navigate,
    createHref: history.createHref,
    createURL: history.createURL,
    encodeLocation: history.encodeLocation,
  };
  history.listen(({ action, location }) => void open(action, location));
  if (!state.initialized) void open(history.action, history.location);
  return router as DataRouter;
}
