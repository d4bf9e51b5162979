import { ExternalLink } from "lucide-react";
import { useEffect } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";

/** Shown in place of the client when another page has put it into a frame. */
export default function FramedGuard() {
  const { t } = useI18n();

  // Inside an app of the client itself: the client around it opens the page instead.
  useEffect(() => {
    // It has no page for a call, only a window.
    if (location.pathname === "/call.html") return;
    const path = location.pathname + location.search + location.hash;
    const request = { source: "qlo-app", v: 1, type: "qlo:navigate", target: { kind: "path", path } };
    window.parent.postMessage(request, location.origin);
  }, []);

  return (
    <main className="flex h-dvh flex-col items-center justify-center gap-4 px-4 text-center">
      <p className="font-semibold text-xl">Quillo</p>
      <p className="text-muted-foreground">{t("Клиент Quillo нельзя открыть внутри другого приложения.")}</p>
      <a
        href={location.href}
        target="_blank"
        rel="noopener noreferrer"
        className="flex h-9 items-center gap-2 rounded-full bg-primary px-4 font-medium text-primary-foreground outline-none hover:bg-primary-hover focus-visible:focus-ring"
      >
        {t("Открыть в новой вкладке")}
        <ExternalLink className="size-4" />
      </a>
    </main>
  );
}
