import { Check, Smile } from "lucide-react";
import type { ThreadMessage } from "@/entities/messages/records";
import { EmojiText } from "@/features/emoji/EmojiText";
import { type Person, UserCardTrigger } from "@/features/user-card/UserCardTrigger";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { DropdownMenuItem } from "@/shared/ui/DropdownMenu";
import type { People } from "./people";
import { formatSeenTime, listWitnesses, seenBySummaryText, type Witness } from "./seenBy";

interface Seen extends Pick<ThreadMessage, "reads" | "reactions"> {
  people: People;
}

const MAX_AVATARS = 3;

/** One line: how many have seen a message and reacted, and some of their faces. */
export function SeenBySummary({ people, reads, reactions }: Seen) {
  const readers = new Set(reads.map(({ userId }) => String(userId)));
  const faces = listWitnesses(reads, reactions).slice(0, MAX_AVATARS);
  return (
    <>
      <Smile aria-hidden />
      <span className="truncate">{seenBySummaryText(reactions.length, readers.size)}</span>
      <span aria-hidden className="flex items-center">
        {faces.map(({ userId, userName }, index) => {
          const { name, avatarUrl } = people.find(userId, userName);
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

interface SeenByListProps extends Seen {
  /** Makes the people entries of a menu, so that the arrow keys reach them. */
  onChoose?: (person: Person) => void;
}

/** Everybody who has seen a message, when, and with which reaction. */
export function SeenByList({ people, reads, reactions, onChoose }: SeenByListProps) {
  const { t } = useI18n();
  const rows = listWitnesses(reads, reactions).map((witness) => {
    const known = people.find(witness.userId, witness.userName);
    const person = { ...known, name: known.name || t("Неизвестный") };
    return {
      key: witness.userId,
      person,
      avatar: <Avatar name={person.name} src={person.avatarUrl} size="sm" />,
      words: <WitnessWords {...witness} userName={person.name} />,
    };
  });
  if (rows.length === 0) {
    return <p className="p-2 text-muted-foreground text-ui">{t("Никто ещё не видел и не реагировал")}</p>;
  }
  if (onChoose) {
    return rows.map(({ key, person, avatar, words }) => (
      <DropdownMenuItem key={key} className="min-h-10 gap-2.5 px-1.5" onClick={() => onChoose(person)}>
        <span aria-hidden className="flex">
          {avatar}
        </span>
        {words}
      </DropdownMenuItem>
    ));
  }
  return (
    <ul className="flex flex-col">
      {rows.map(({ key, person, avatar, words }) => (
        <li key={key} className="flex min-h-10 items-center gap-2.5 px-1.5">
          <UserCardTrigger {...person}>{avatar}</UserCardTrigger>
          {words}
        </li>
      ))}
    </ul>
  );
}

function WitnessWords({ userName, seenAt, reaction }: Witness) {
  const { t } = useI18n();
  return (
    <>
      <span className="min-w-0 flex-1">
        <span className="block truncate font-medium text-ui">{userName}</span>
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
    </>
  );
}
