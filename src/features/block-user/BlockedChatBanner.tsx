import { Ban, LoaderCircle } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import type { PersonId } from "@/shared/lib/wire/ids";
import { Button } from "@/shared/ui/Button";
import { useSetUserBlocked } from "./useSetUserBlocked";

interface BlockedChatBannerProps {
  peerUserId: PersonId | null;
  /** By the viewer, who alone can end it. */
  isBlocked: boolean;
}

/** Stands where one would write. */
export default function BlockedChatBanner({ peerUserId, isBlocked }: BlockedChatBannerProps) {
  const { t } = useI18n();
  const { setBlocked, isPending } = useSetUserBlocked();
  return (
    <div className="flex shrink-0 flex-wrap items-center justify-center gap-x-3 gap-y-2 border-border border-t px-4 py-3 text-muted-foreground text-ui">
      <p className="flex items-center gap-1.5">
        <Ban aria-hidden className="size-4 shrink-0" />
        {isBlocked ? t("Вы заблокировали этого пользователя") : t("Пользователь ограничил переписку")}
      </p>
      {isBlocked && (
        <Button
          variant="outline"
          size="sm"
          disabled={isPending || !peerUserId}
          aria-busy={isPending}
          onClick={() => peerUserId && void setBlocked({ userId: peerUserId, blocked: false })}
        >
          {isPending && <LoaderCircle aria-hidden className="animate-spin" />}
          {t("Разблокировать")}
        </Button>
      )}
    </div>
  );
}
