import { useI18n } from "@/shared/lib/i18n/useI18n";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { CardTrigger, type CardTriggerProps } from "./CardTrigger";

const BotProfileCard = lazyAfterStart(() => import("./BotProfileCard"));

export interface KnownBot {
  botId: string;
  name: string;
  avatarUrl: string | null;
}

/** Around the avatar or the name of a bot. */
export function BotProfilePopover({ botId, name, avatarUrl, ...trigger }: KnownBot & CardTriggerProps) {
  const { t } = useI18n();
  return (
    <CardTrigger
      {...trigger}
      label={t("Открыть профиль бота {{name}}", { name })}
      renderCard={(place) => <BotProfileCard botId={botId} name={name} avatarUrl={avatarUrl} place={place} />}
    />
  );
}
