import { ExternalLink, X } from "lucide-react";
import { useState } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { detectInAppBrowser, IN_APP_BROWSER_LABELS } from "@/shared/lib/platform/inAppBrowser";
import { readLocal, writeLocal } from "@/shared/lib/storage/localStore";
import { Button } from "@/shared/ui/Button";
import { useCopyMark } from "@/shared/ui/useCopyMark";

const DISMISSED_KEY = "ui.inAppBrowserBanner.dismissed";

/** Browsers inside other apps lack much of what the client needs. */
export default function InAppBrowserBanner() {
  const { t } = useI18n();
  const [browser, setBrowser] = useState(() =>
    readLocal(DISMISSED_KEY) === "1" ? null : detectInAppBrowser(),
  );
  const { isCopied, copy } = useCopyMark();
  if (!browser) return null;

  const dismiss = () => {
    writeLocal(DISMISSED_KEY, "1");
    setBrowser(null);
  };
  return (
    <section
      role="status"
      className="fixed inset-x-3 bottom-[max(0.75rem,env(safe-area-inset-bottom))] z-banner mx-auto max-w-[480px] rounded-2xl border bg-popover p-4 text-sm shadow-dialog"
    >
      <div className="flex items-start gap-3">
        <ExternalLink aria-hidden className="mt-0.5 size-5 shrink-0 text-primary" />
        <div className="min-w-0 flex-1">
          <p className="font-medium">{t("Откройте Quillo в браузере")}</p>
          <p className="mt-1 text-muted-foreground text-ui">
            {t(
              "Сейчас вы во встроенной странице {{label}}. Для входа в установленное приложение скопируйте ссылку и откройте её в Safari / Chrome.",
              { label: t(IN_APP_BROWSER_LABELS[browser]) },
            )}
          </p>
        </div>
        <Button variant="ghost" size="icon-sm" aria-label={t("Скрыть")} onClick={dismiss}>
          <X />
        </Button>
      </div>
      <div className="mt-3 flex justify-end gap-2">
        <Button variant="ghost" onClick={dismiss}>
          {t("Позже")}
        </Button>
        <Button onClick={() => copy(location.href)}>
          {isCopied ? t("Скопировано") : t("Скопировать ссылку")}
        </Button>
      </div>
    </section>
  );
}
