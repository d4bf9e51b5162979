import { create } from "zustand";
import { type PagePlace, readPageAddress } from "./pageAddress";

/**
 * Navigation asked for outside the router: by app frames, toasts, notifications and dialogs.
 * A request waits here until the main layout takes it, since that decides how an app screen opens.
 */
const usePathRequests = create<{ request: PagePlace | null }>()(() => ({ request: null }));

export const usePathRequest = () => usePathRequests(({ request }) => request);

/** Every caller says in which workspace the page is: the user may have gone to another one meanwhile. */
export const requestPathOpen = (path: string, teamId: string | null) =>
  usePathRequests.setState({ request: { path, teamId } });

/** For what was written down as text. */
export function requestAddressOpen(address: string): void {
  const { path, teamId } = readPageAddress(address);
  requestPathOpen(path, teamId);
}

export function consumePathRequest(): PagePlace | null {
  const { request } = usePathRequests.getState();
  usePathRequests.setState({ request: null });
  return request;
}

type Navigate = (path: string, teamId: string | null) => unknown;

let navigateShell: Navigate | null = null;

/** The router's own navigation, set at start-up. */
export function registerShellNavigator(navigate: Navigate): void {
  navigateShell = navigate;
}

/** Goes to the path at once, and has ended when the page is there. Does nothing before the router stands. */
export async function navigateViaShell(path: string, teamId: string | null): Promise<void> {
  await navigateShell?.(path, teamId);
}

let readNextPath: () => string | undefined = () => undefined;

/** Where the router is going, set at start-up. */
export function registerNextPath(read: () => string | undefined): void {
  readNextPath = read;
}

/** Where the last click leads. The address follows when the page there is loaded. */
export const chosenPath = (): string => readNextPath() ?? location.pathname;
