import { LoaderCircle, Maximize2, MessageCirclePlus } from "lucide-react";
import { useState } from "react";
import { useUserCardProfile } from "@/entities/users/queries";
import { BlockToggleButton } from "@/features/block-user/BlockToggleButton";
import { offers } from "@/shared/config/contours";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { OnlineAvatar } from "@/shared/ui/avatar/OnlineAvatar";
import { Button } from "@/shared/ui/Button";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import type { Person } from "./UserCardTrigger";
import { useUserCardActions } from "./userCardActions";
import { useShownPresence } from "./useShownPresence";

interface UserCardProps extends Person {
  onOpenPhoto: (src: string, name: string) => void;
  onClose: () => void;
}

/** Who somebody is, and the way to write to him. `known` shows until the profile is there. */
export function UserCard({ uuid, onOpenPhoto, onClose, ...known }: UserCardProps) {
  const profile = useUserCardProfile(uuid, known);
  const { name, avatarUrl, username } = profile;
  const { isOnline, lastSeenText } = useShownPresence(profile);
  const { t } = useI18n();
  const { openChat } = useUserCardActions();
  const [isOpening, setIsOpening] = useState(false);
  const presence = isOnline ? t("в сети") : lastSeenText;

  const write = async () => {
    if (!openChat || !uuid || isOpening) return;
    setIsOpening(true);
    try {
      await openChat(uuid, name);
      onClose();
    } catch {
      // `openChat` has told the user already.
    } finally {
      setIsOpening(false);
    }
  };

  const avatar = <OnlineAvatar isOnline={isOnline} avatarUrl={avatarUrl} name={name} size="2xl" />;
  return (
    <>
      <span className="[--under:var(--popover)]">
        {avatarUrl ? (
          <button
            type="button"
            className="group/photo relative flex rounded-full outline-none focus-visible:focus-ring"
            onClick={() => onOpenPhoto(avatarUrl, name)}
          >
            <span className="sr-only">{t("Открыть фото {{name}} в полный размер", { name })}</span>
            <span aria-hidden className="flex">
              {avatar}
              <span className="absolute top-0 right-0 flex size-5 items-center justify-center rounded-full bg-black/55 text-white opacity-0 transition-opacity duration-hover group-hover/photo:opacity-100 group-focus-visible/photo:opacity-100">
                <Maximize2 className="size-3" />
              </span>
            </span>
          </button>
        ) : (
          avatar
        )}
      </span>
      <div className="flex w-full min-w-0 flex-col items-center gap-0.5">
        <p title={name} className="max-w-full truncate font-semibold text-sm">
          {name}
        </p>
        {username && (
          <p className="max-w-full truncate text-muted-foreground text-xs">
            @<bdi>{username}</bdi>
          </p>
        )}
        {presence && (
          <p className="flex items-center gap-1.5 text-muted-foreground text-xs">
            <span
              aria-hidden
              className={mergeClassNames(
                "size-2 rounded-full",
                isOnline ? "bg-presence" : "bg-faint-foreground",
              )}
            />
            {presence}
          </p>
        )}
      </div>
      {openChat && (
        <Button
          className="w-full max-md:h-touch"
          disabled={!uuid}
          aria-disabled={isOpening}
          aria-busy={isOpening}
          title={uuid ? undefined : t("Профиль недоступен")}
          onClick={write}
        >
          {isOpening ? (
            <LoaderCircle aria-hidden className="animate-spin" />
          ) : (
            <MessageCirclePlus aria-hidden />
          )}
          {t("Написать")}
        </Button>
      )}
      {uuid && offers("blocking") && <BlockToggleButton userId={uuid} name={name} avatarUrl={avatarUrl} />}
    </>
  );
}
