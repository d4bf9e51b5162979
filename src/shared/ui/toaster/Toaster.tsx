import { CircleCheck, Info, LoaderCircle, OctagonX, TriangleAlert, X } from "lucide-react";
import { type CSSProperties, type TouchEvent, useEffect } from "react";
import { Toaster as Renderer, type ToasterProps, toast } from "sonner";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { resolveTheme, useThemeStore } from "@/shared/lib/theme/themeStore";
import { connectToaster } from "@/shared/lib/toast";
import "./toaster.css";

interface ToastVariables extends CSSProperties {
  "--normal-bg": string;
  "--normal-text": string;
  "--normal-border": string;
  "--border-radius": string;
}

const STYLE: ToastVariables = {
  zIndex: "var(--z-index-toast)",
  "--normal-bg": "var(--popover)",
  "--normal-text": "var(--foreground)",
  "--normal-border": "var(--border)",
  "--border-radius": "var(--radius-lg)",
};

const ICONS = {
  success: <CircleCheck className="size-4 text-success" />,
  info: <Info className="size-4 text-primary" />,
  warning: <TriangleAlert className="size-4 text-warning" />,
  error: <OctagonX className="size-4 text-destructive" />,
  loading: <LoaderCircle className="size-4 animate-spin text-muted-foreground" />,
  close: <X className="size-4" />,
};

/** The one place where toasts show. Screens raise them through `appToast`. */
export default function Toaster(props: ToasterProps) {
  const { t } = useI18n();
  const mode = useThemeStore((state) => state.mode);
  // The renderer, whose effects run first, listens by now.
  useEffect(() => connectToaster(toast), []);
  return (
    <div onTouchEnd={preventHover}>
      <Renderer
        theme={resolveTheme(mode)}
        position="bottom-right"
        containerAriaLabel={t("Уведомления")}
        className="toaster group"
        icons={ICONS}
        style={STYLE}
        toastOptions={{ classNames: { toast: "cn-toast" }, closeButtonAriaLabel: t("Закрыть") }}
        {...props}
      />
    </div>
  );
}

/** After a tap the browser plays a mouse that never leaves, and under a mouse a toast stays. */
function preventHover(event: TouchEvent): void {
  if (event.cancelable && event.target instanceof Element && !event.target.closest("button"))
    event.preventDefault();
}
