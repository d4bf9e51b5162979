import { LoaderCircle, ShieldBan, ShieldOff } from "lucide-react";
import { useRef } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import type { PersonId } from "@/shared/lib/wire/ids";
import { Button } from "@/shared/ui/Button";
import { useSetUserBlocked } from "./useSetUserBlocked";
import { useUserBlockStatus } from "./useUserBlockStatus";

interface BlockToggleButtonProps {
  userId: PersonId;
  name: string;
  avatarUrl: string | null;
}

export function BlockToggleButton({ userId, name, avatarUrl }: BlockToggleButtonProps) {
  const { t } = useI18n();
  const { isBlocked } = useUserBlockStatus(userId);
  const { setBlocked, tellAuthorBlocked, isPending } = useSetUserBlocked();
  const button = useRef<HTMLButtonElement>(null);
  const toggle = async () => {
    const isDone = await setBlocked({ userId, blocked: !isBlocked, name, avatarUrl });
    if (isDone && !isBlocked && !button.current) tellAuthorBlocked(userId);
  };
  const Icon = isBlocked ? ShieldOff : ShieldBan;
  return (
    <Button
      ref={button}
      variant="ghost"
      className={`w-full text-muted-foreground max-md:h-touch ${isBlocked ? "" : "hover:text-destructive"}`}
      // Keeps the focus; a second press does nothing.
      aria-disabled={isPending}
      aria-busy={isPending}
      onClick={toggle}
    >
      {isPending ? <LoaderCircle aria-hidden className="animate-spin" /> : <Icon aria-hidden />}
      {isBlocked ? t("Разблокировать") : t("Заблокировать")}
    </Button>
  );
}
