import type { ThreadMessage } from "@/entities/messages/records";
import { BotProfilePopover } from "@/features/user-card/BotProfilePopover";
import { PresenceAvatar } from "@/features/user-card/PresenceAvatar";
import { OthersCardTrigger } from "@/features/user-card/UserCardTrigger";
import { isFromOutside } from "./messageFlags";
import type { People } from "./people";

interface AuthorAvatarProps {
  message: ThreadMessage;
  people: People;
  hasTeam: boolean;
}

/** The face beside what somebody else wrote, with their card. */
export function AuthorAvatar({ message, people, hasTeam }: AuthorAvatarProps) {
  const { authorId: id, authorName: name, authorDigitalUserId: botId } = message;
  const known = people.find(id, name);
  const avatarUrl = message.authorAvatarUrl ?? known.avatarUrl;
  const avatar = <PresenceAvatar userId={id} name={name || "?"} avatarUrl={avatarUrl} />;

  if (botId) {
    return (
      <BotProfilePopover botId={botId} name={name} avatarUrl={avatarUrl} side="right">
        {avatar}
      </BotProfilePopover>
    );
  }
  const isMember = !isFromOutside(message) && id && id !== "0";
  if (!hasTeam || !isMember) return avatar;
  return (
    <OthersCardTrigger uuid={known.uuid} name={name} avatarUrl={avatarUrl} side="right">
      {avatar}
    </OthersCardTrigger>
  );
}
