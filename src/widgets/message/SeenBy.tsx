import { Check, Smile } from "lucide-react";
import { useMemberUuidResolver } from "@/entities/team-overview/memberIds";
import type { ThreadMessageView } from "@/features/conversation/messageView";
import { EmojiText } from "@/features/emoji/EmojiText";
import { UserCardTrigger } from "@/features/user-card/UserCardTrigger";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { usePeople } from "./people";
import { formatSeenTime, listWitnesses, seenBySummaryText } from "./seenBy";

type Seen = Pick<ThreadMessageView, "reads" | "reactions">;

const MAX_AVATARS = 3;

/** One line: how many have seen a message and reacted, and some of their faces. */
export function SeenBySummary({ reads, reactions }: Seen) {
  const personOf = usePeople();
  const readers = new Set(reads.map(({ userId }) => String(userId)));
  const faces = listWitnesses(reads, reactions).slice(0, MAX_AVATARS);
  return (
    <>
      <Smile aria-hidden />
      <span className="truncate">{seenBySummaryText(reactions.length, readers.size)}</span>
      <span aria-hidden className="flex items-center">
        {faces.map(({ userId, userName }, index) => {
          const { name, avatarUrl } = personOf(userId, userName);
          return (
            <Avatar
              key={userId}
              name={name}
              src={avatarUrl}
              size="xs"
              className={index > 0 ? "-ms-1 ring-2 ring-popover" : "ring-2 ring-popover"}
            />
          );
        })}
      </span>
    </>
  );
}

/** Everybody who has seen a message, when, and with which reaction. */
export function SeenByList({ reads, reactions }: Seen) {
  const { t } = useI18n();
  const personOf = usePeople();
  const uuidOf = useMemberUuidResolver();
  const witnesses = listWitnesses(reads, reactions);
  if (witnesses.length === 0) {
    return <p className="p-2 text-muted-foreground text-ui">{t("Никто ещё не видел и не реагировал")}</p>;
  }
  return (
    <ul className="flex flex-col">
      {witnesses.map(({ userId, userName, seenAt, reaction }) => {
        const known = personOf(userId, userName);
        const name = known.name || t("Неизвестный");
        return (
          <li key={userId} className="flex min-h-10 items-center gap-2.5 px-1.5">
            <UserCardTrigger uuid={uuidOf(userId)} name={name} avatarUrl={known.avatarUrl}>
              <Avatar name={name} src={known.avatarUrl} size="sm" />
            </UserCardTrigger>
            <span className="min-w-0 flex-1">
              <span className="block truncate font-medium text-ui">{name}</span>
              <span className="flex items-center gap-1 text-muted-foreground text-tiny">
                <Check role="img" aria-label={t("Прочитано")} className="size-3" />
                {formatSeenTime(seenAt)}
              </span>
            </span>
            {reaction && (
              <span role="img" aria-label={t("Реакция пользователя")} className="text-base leading-none">
                <EmojiText text={reaction} />
              </span>
            )}
          </li>
        );
      })}
    </ul>
  );
}
