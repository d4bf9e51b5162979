import { create } from "zustand";

/**
 * Navigation asked for outside the router: by app frames, toasts, notifications and dialogs.
 * Requests wait here until the main layout takes them, since it decides how a thread or an app screen opens.
 */
export interface ThreadRequest {
  teamId: string;
  streamId: string;
  threadId: string;
}

interface Requests {
  threadRequest: ThreadRequest | null;
  pathRequest: string | null;
}

const useRequests = create<Requests>()(() => ({ threadRequest: null, pathRequest: null }));

export const useThreadRequest = () => useRequests((requests) => requests.threadRequest);
export const usePathRequest = () => useRequests((requests) => requests.pathRequest);

/** A newer request takes the place of one that nobody has taken yet. */
export const requestThreadOpen = (threadRequest: ThreadRequest) => useRequests.setState({ threadRequest });
export const requestPathOpen = (pathRequest: string) => useRequests.setState({ pathRequest });

export function consumeThreadRequest(): ThreadRequest | null {
  const { threadRequest } = useRequests.getState();
  useRequests.setState({ threadRequest: null });
  return threadRequest;
}

export function consumePathRequest(): string | null {
  const { pathRequest } = useRequests.getState();
  useRequests.setState({ pathRequest: null });
  return pathRequest;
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
