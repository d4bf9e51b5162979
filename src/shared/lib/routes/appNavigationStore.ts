import { create } from "zustand";

/**
 * Navigation asked for outside the router: by app frames, toasts, notifications and dialogs.
 * A request waits here until the main layout takes it, since that decides how an app screen opens.
 */
const usePathRequests = create<{ path: string | null }>()(() => ({ path: null }));

export const usePathRequest = () => usePathRequests(({ path }) => path);

export const requestPathOpen = (path: string) => usePathRequests.setState({ path });

export function consumePathRequest(): string | null {
  const { path } = usePathRequests.getState();
  usePathRequests.setState({ path: null });
  return path;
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
