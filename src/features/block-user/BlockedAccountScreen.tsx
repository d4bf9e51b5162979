import { useQueryClient } from "@tanstack/react-query";
import { LoaderCircle, LogOut, RefreshCw, ShieldBan } from "lucide-react";
import { useState } from "react";
import { useLogout } from "@/features/accounts/signOut";
import { useBlockedUserStore } from "@/shared/lib/http/blockedUser";
import { formatDate } from "@/shared/lib/i18n/formatDate";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import {
  AlertDialog,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogTitle,
} from "@/shared/ui/dialogs/AlertDialog";

const BLOCK_DATE: Intl.DateTimeFormatOptions = {
  day: "numeric",
  month: "long",
  year: "numeric",
  hour: "2-digit",
  minute: "2-digit",
};

/** Covers the whole client while the service has shut the viewer's account. `retryStart` loads what a start needs first. */
export default function BlockedAccountScreen({ retryStart }: { retryStart: () => Promise<void> }) {
  const { t } = useI18n();
  const client = useQueryClient();
  const logout = useLogout();
  const reason = useBlockedUserStore((state) => state.reason);
  const blockedAtMs = useBlockedUserStore((state) => state.blockedAtMs);
  const [busy, setBusy] = useState<"retrying" | "leaving" | null>(null);

  const retry = async () => {
    const { blockedGeneration } = useBlockedUserStore.getState();
    setBusy("retrying");
    try {
      await retryStart();
      await client.refetchQueries({ type: "active" });
      const state = useBlockedUserStore.getState();
      if (state.blockedGeneration === blockedGeneration) state.clear();
    } finally {
      setBusy(null);
    }
  };
  const leave = async () => {
    setBusy("leaving");
    try {
      await logout();
    } finally {
      setBusy(null);
    }
  };

  return (
    <AlertDialog open>
      <AlertDialogContent className="h-full max-h-none w-full max-w-none content-center justify-items-center rounded-none border-0 bg-background text-center data-[size=default]:sm:max-w-none">
        <span className="flex size-16 items-center justify-center rounded-full bg-destructive-soft text-destructive">
          <ShieldBan aria-hidden className="size-7" />
        </span>
        <AlertDialogTitle className="font-semibold text-xl">{t("Аккаунт заблокирован")}</AlertDialogTitle>
        <AlertDialogDescription render={<div />} className="flex max-w-90 flex-col gap-2">
          <p className="text-foreground">
            {reason ? t("Причина: {{reason}}", { reason }) : t("Доступ к аккаунту временно ограничен.")}
          </p>
          {blockedAtMs !== null && (
            <p>{t("Заблокирован {{date}}", { date: formatDate(blockedAtMs, BLOCK_DATE) })}</p>
          )}
          <p>
            {t(
              "Если вы считаете это ошибкой, обратитесь в поддержку. После снятия блокировки доступ восстановится — повторный вход не потребуется.",
            )}
          </p>
        </AlertDialogDescription>
        <div className="mt-3 flex flex-wrap justify-center gap-2">
          <Button size="lg" disabled={busy !== null} onClick={retry}>
            {busy === "retrying" ? (
              <LoaderCircle aria-hidden className="animate-spin" />
            ) : (
              <RefreshCw aria-hidden />
            )}
            {t("Повторить")}
          </Button>
          <Button variant="ghost" size="lg" disabled={busy === "leaving"} onClick={leave}>
            {busy === "leaving" ? (
              <LoaderCircle aria-hidden className="animate-spin" />
            ) : (
              <LogOut aria-hidden />
            )}
            {t("Выйти", { context: "account" })}
          </Button>
        </div>
      </AlertDialogContent>
    </AlertDialog>
  );
}
