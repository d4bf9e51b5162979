import { toast } from "sonner";

type ToastKind = "success" | "error" | "warning" | "info";
type ToastId = string | number;

interface ToastAction {
  label: string;
  onClick: () => void;
}

interface ToastOptions {
  duration?: number;
  description?: string;
}

const show = (kind: ToastKind) => (text: string, options?: number | ToastOptions) =>
  toast[kind](text, typeof options === "number" ? { duration: options } : options);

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
    { duration, action, onExpire }: { duration?: number; action: ToastAction; onExpire?: () => void },
  ): ToastId {
    return toast[kind](text, { duration, action, onAutoClose: onExpire });
  },

  /** Stays until `settle` or `dismiss`; the same id again updates it. */
  progress(id: ToastId, text: string, description?: string | null): ToastId {
    return toast.loading(text, { id, description });
  },

  settle(
    id: ToastId,
    kind: ToastKind,
    text: string,
    description?: string | null,
    action?: ToastAction,
  ): ToastId {
    // Passed even when undefined: what is left out stays as the progress toast had it.
    return toast[kind](text, { id, description, action });
  },

  dismiss(id: ToastId): ToastId {
    return toast.dismiss(id);
  },
};
