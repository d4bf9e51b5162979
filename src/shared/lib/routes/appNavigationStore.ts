import { create } from "zustand";

/**
 * Navigation asked for outside the router: by app frames, toasts, notifications and dialogs.
 * A request waits here until the main layout takes it, since that decides how an app screen opens.
 */
const usePathRequests = create<{ request: PathRequest | null }>()(() => ({ request: null }));

interface PathRequest {
  path: string;
  /** Where the page is in another workspace than the active one. */
  teamId?: string;
}

export const usePathRequest = () => usePathRequests(({ request }) => request);

export const requestPathOpen = (path: string, teamId?: string) =>
  usePathRequests.setState({ request: { path, teamId } });

export function consumePathRequest(): PathRequest | null {
  const { request } = usePathRequests.getState();
  usePathRequests.setState({ request: null });
  return request;
}

let navigateShell: ((path: string) => void) | null = null;

/** The router's own navigation, set at start-up. */
export function registerShellNavigator(navigate: (path: string) => void): void {
  navigateShell = navigate;
}

/** Goes to the path at once. Does nothing before the router stands. */
export function navigateViaShell(path: string): void {
  navigateShell?.(path);
}

let readNextPath: () => string | undefined = () => undefined;

/** Where the router is going, set at start-up. */
export function registerNextPath(read: () => string | undefined): void {
  readNextPath = read;
}

/** Where the last click leads. The address follows when the page there is loaded. */
export const chosenPath = (): string => readNextPath() ?? location.pathname;
