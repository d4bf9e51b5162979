import { Bot, Phone, TextCursor } from "lucide-react";
import { useDigitalUserProfile } from "@/entities/apps/digitalUsers";
import { formatDate } from "@/shared/lib/i18n/formatDate";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { requestPathOpen } from "@/shared/lib/routes/appNavigationStore";
import { marketAppPath } from "@/shared/lib/routes/paths";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import type { KnownBot } from "./BotProfilePopover";
import { CardPopover } from "./CardPopover";
import type { CardPlace } from "./CardTrigger";
import { useBotOwner } from "./useBotOwner";
import { useUserCardActions } from "./userCardActions";

const CAPABILITIES = new Map([
  ["call_agent", { Icon: Phone, title: "Отвечает в звонке" }],
  ["composer_assistant", { Icon: TextCursor, title: "Помогает при наборе сообщения" }],
]);

export default function BotProfileCard({ place, ...bot }: KnownBot & { place: CardPlace }) {
  return (
    <CardPopover {...place}>
      <BotProfile {...bot} onClose={() => place.onOpenChange(false)} />
    </CardPopover>
  );
}

function BotProfile({ botId, name: knownName, avatarUrl, onClose }: KnownBot & { onClose: () => void }) {
  const { t } = useI18n();
  const profile = useDigitalUserProfile(botId).data;
  const owner = useBotOwner(botId);
  const { openChat } = useUserCardActions();
  const name = profile?.name ?? knownName;
  const capabilities = [...new Set(profile?.capabilities)].flatMap((type) => CAPABILITIES.get(type) ?? []);
  const app = profile?.app;
  const appGlobalId = app?.appGlobalId;
  const openInMarket = appGlobalId
    ? () => {
        onClose();
        requestPathOpen(marketAppPath(appGlobalId), null);
      }
    : undefined;
  const writeToOwner =
    owner && openChat && !owner.isMe
      ? () => {
          onClose();
          void openChat(owner.id, owner.label ?? "");
        }
      : undefined;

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
      <div className="w-full empty:hidden">
        {owner && <Fact label={t("Владелец")} value={owner.label ?? "…"} onPress={writeToOwner} />}
        {app?.name && <Fact label={t("Приложение")} value={app.name} onPress={openInMarket} />}
      </div>
      {capabilities.length > 0 && (
        <div className="flex w-full flex-col gap-1 px-2 text-start text-ui">
          <p className="text-muted-foreground">{t("Что умеет")}</p>
          {capabilities.map(({ Icon, title }) => (
            <p key={title} className="flex items-center gap-2">
              <Icon aria-hidden className="size-3.5 text-muted-foreground" />
              {t(title)}
            </p>
          ))}
        </div>
      )}
      {profile?.createdAt && (
        <p className="text-muted-foreground text-xs">
          {t("В Quillo с {{date}}", {
            date: formatDate(profile.createdAt, { day: "numeric", month: "long", year: "numeric" }),
          })}
        </p>
      )}
    </>
  );
}

function Fact({ label, value, onPress }: { label: string; value: string; onPress?: () => void }) {
  const className = "flex min-h-8 w-full items-center justify-between gap-3 rounded-md px-2 text-ui";
  const content = (
    <>
      <span className="text-muted-foreground">{label}</span>
      <bdi className="min-w-0 truncate font-medium">{value}</bdi>
    </>
  );
  if (!onPress) return <p className={className}>{content}</p>;
  return (
    <button
      type="button"
      className={`${className} outline-none hover:bg-accent focus-visible:focus-ring max-md:min-h-touch`}
      onClick={onPress}
    >
      {content}
    </button>
  );
}
