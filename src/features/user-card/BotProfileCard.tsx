import { Bot } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import type { KnownBot } from "./BotProfilePopover";
import { useBotOwner } from "./useBotOwner";
import { useUserCardActions } from "./userCardActions";

export default function BotProfileCard({
  botId,
  name,
  avatarUrl,
  onClose,
}: KnownBot & { onClose: () => void }) {
  const { t } = useI18n();
  const owner = useBotOwner(botId);
  const { openChat } = useUserCardActions();
  const row = owner && (
    <>
      <span className="text-muted-foreground">{t("Владелец")}</span>
      <bdi className="min-w-0 truncate font-medium">{owner.label ?? "…"}</bdi>
    </>
  );
  const rowClass = "flex min-h-8 w-full items-center justify-between gap-3 rounded-md px-2 text-ui";
  return (
    <>
      <Avatar name={name} src={avatarUrl} size="2xl" />
      <div className="flex w-full min-w-0 flex-col items-center gap-0.5">
        <p title={name} className="max-w-full truncate font-semibold text-sm">
          {name}
        </p>
        <p className="flex items-center gap-1 text-muted-foreground text-xs">
          <Bot aria-hidden className="size-3.5" />
          {t("Цифровой пользователь")}
        </p>
      </div>
      {owner && openChat && !owner.isMe ? (
        <button
          type="button"
          className={`${rowClass} outline-none hover:bg-accent focus-visible:focus-ring max-md:min-h-touch`}
          onClick={() => {
            onClose();
            void openChat(owner.id, owner.label ?? "");
          }}
        >
          {row}
        </button>
      ) : (
        row && <p className={rowClass}>{row}</p>
      )}
    </>
  );
}
