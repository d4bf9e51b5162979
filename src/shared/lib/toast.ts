import type { CSSProperties } from "react";
import type { toast } from "sonner";
import { create } from "zustand";

type ToastKind = "success" | "error" | "warning" | "info";
type ToastId = string | number;
type Toaster = typeof toast;

export interface ToastAction {
  label: string;
  onClick: () => void;
}

interface ActionToastOptions {
  /** The same once more takes the place of the one on the screen. */
  id?: ToastId;
  duration?: number;
  action: ToastAction;
  onExpire?: () => void;
  /** For what becomes final then: a bar runs out during the toast's `duration`. */
  showsTimeLeft?: boolean;
}

interface ToastOptions {
  duration?: number;
  description?: string;
}

let toaster: Toaster | null = null;
let lastId = 0;

/** The toaster is loaded after the first page, or with the first that waits for it. */
export const useWaitingToasts = create<((toaster: Toaster) => void)[]>()(() => []);

function raise(show: (toaster: Toaster) => void): void {
  if (toaster) show(toaster);
  else useWaitingToasts.setState((waiting) => [...waiting, show], true);
}

export function connectToaster(connected: Toaster): void {
  toaster = connected;
  for (const show of useWaitingToasts.getState()) show(connected);
  useWaitingToasts.setState([], true);
}

const timeLeftStyle = (duration = 0): CSSProperties & Record<"--time-left", string> => ({
  "--time-left": `${duration}ms`,
});

const show = (kind: ToastKind) => (text: string, options?: number | ToastOptions) =>
  raise((toaster) => toaster[kind](text, typeof options === "number" ? { duration: options } : options));

/** Every toast of the client goes through here. Without a duration the toaster's own applies. */
export const appToast = {
  success: show("success"),
  error: show("error"),
  warning: show("warning"),
  info: show("info"),

  /** `onExpire` runs when the toast closes by its own timer. */
  withAction(
    kind: ToastKind,
    text: string,
    { id = `toast-${++lastId}`, duration, action, onExpire, showsTimeLeft }: ActionToastOptions,
  ): ToastId {
    const look = showsTimeLeft ? { className: "cn-time-left", style: timeLeftStyle(duration) } : {};
    // One that stays lies on the page until the user takes it away.
    const closeButton = duration === Number.POSITIVE_INFINITY;
    raise((toaster) =>
      toaster[kind](text, { id, duration, action, closeButton, onAutoClose: onExpire, ...look }),
    );
    return id;
  },

  /** Stays until `settle` or `dismiss`; the same id again updates it. */
  progress(id: ToastId, text: string, description?: string | null): void {
    raise((toaster) => toaster.loading(text, { id, description }));
  },

  settle(
    id: ToastId,
    kind: ToastKind,
    text: string,
    description?: string | null,
    action?: ToastAction,
  ): void {
    // Passed even when undefined: what is left out stays as the progress toast had it.
    raise((toaster) => toaster[kind](text, { id, description, action }));
  },

  dismiss(id: ToastId): void {
    raise((toaster) => toaster.dismiss(id));
  },
};
