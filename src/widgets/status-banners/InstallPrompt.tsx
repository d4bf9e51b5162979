import { Share, X } from "lucide-react";
import { useState } from "react";
import { TranslatedRichText } from "@/shared/lib/i18n/TranslatedRichText";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { isStandaloneDisplay } from "@/shared/lib/platform/isStandaloneDisplay";
import { readLocal, writeLocal } from "@/shared/lib/storage/localStore";
import { Button } from "@/shared/ui/Button";

const DISMISSED_KEY = "pwa-install-dismissed";

/** Other browsers on iOS call themselves Safari too, and can't install anything. */
function isIosSafari(): boolean {
  const { userAgent } = navigator;
  return /iPhone|iPod|iPad/.test(userAgent) && /Safari/.test(userAgent) && !/CriOS|FxiOS/.test(userAgent);
}

const isOffered = () => !isStandaloneDisplay() && isIosSafari() && readLocal(DISMISSED_KEY) !== "true";

/** Safari doesn't offer by itself to put the client on the home screen. */
export default function InstallPrompt() {
  const { t } = useI18n();
  const [isShown, setIsShown] = useState(isOffered);
  if (!isShown) return null;
  const dismiss = () => {
    writeLocal(DISMISSED_KEY, "true");
    setIsShown(false);
  };
  return (
    <aside
      aria-label={t("Установите Quillo")}
      className="fixed inset-x-3 bottom-[calc(env(safe-area-inset-bottom)+0.75rem)] z-toast flex items-start gap-3 rounded-2xl border bg-popover p-4 text-sm shadow-popover transition-[translate] duration-300 motion-safe:starting:translate-y-full"
    >
      <div className="min-w-0 flex-1">
        <p className="font-medium">{t("Установите Quillo")}</p>
        <p className="mt-1 text-muted-foreground text-ui">
          <TranslatedRichText
            text="Нажмите <icon/> → «На экран «Домой»»"
            elements={{ icon: <Share key="icon" aria-hidden className="inline size-4 align-text-bottom" /> }}
          />
        </p>
      </div>
      <Button variant="ghost" size="icon-sm" aria-label={t("Закрыть")} onClick={dismiss}>
        <X />
      </Button>
    </aside>
  );
}
