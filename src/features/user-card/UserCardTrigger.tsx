import { useViewerUuid } from "@/entities/users/viewerStore";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import type { PersonId } from "@/shared/lib/wire/ids";
import { CardTrigger, type CardTriggerProps } from "./CardTrigger";

const UserCardPopover = lazyAfterStart(() => import("./UserCardPopover"));

export interface Person {
  /** Null: nobody knows the person's id, so one can only look at the card. */
  uuid: PersonId | null;
  name: string;
  avatarUrl?: string | null;
}

/** Around an avatar or a name. There is no card for oneself. */
export function UserCardTrigger(props: Person & CardTriggerProps) {
  const viewerId = useViewerUuid();
  return props.uuid && props.uuid === viewerId ? props.children : <OthersCardTrigger {...props} />;
}

/** For who is known not to be the viewer. */
export function OthersCardTrigger({ uuid, name, avatarUrl, ...trigger }: Person & CardTriggerProps) {
  const { t } = useI18n();
  return (
    <CardTrigger
      {...trigger}
      label={t("Открыть карточку пользователя {{name}}", { name })}
      renderCard={(place) => <UserCardPopover uuid={uuid} name={name} avatarUrl={avatarUrl} place={place} />}
    />
  );
}
