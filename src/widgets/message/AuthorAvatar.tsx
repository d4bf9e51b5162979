import type { MessageViewAuthor } from "@/features/conversation/messageView";
import { BotProfilePopover } from "@/features/user-card/BotProfilePopover";
import { PresenceAvatar } from "@/features/user-card/PresenceAvatar";
import { OthersCardTrigger } from "@/features/user-card/UserCardTrigger";
import type { People } from "./people";

interface AuthorAvatarProps {
  author: MessageViewAuthor;
  people: People;
  hasTeam: boolean;
}

/** The face beside what somebody else wrote, with their card. */
export function AuthorAvatar({ author, people, hasTeam }: AuthorAvatarProps) {
  const { id, name, digitalUserId, channelId, contactId, isBridgeUser } = author;
  const known = people.find(id, name);
  const avatarUrl = author.avatar_url ?? known.avatarUrl;
  const avatar = <PresenceAvatar userId={id} name={name || "?"} avatarUrl={avatarUrl} />;

  if (digitalUserId) {
    return (
      <BotProfilePopover botId={digitalUserId} name={name} avatarUrl={avatarUrl} side="right">
        {avatar}
      </BotProfilePopover>
    );
  }
  const isMember = !channelId && !contactId && !isBridgeUser && id && id !== "0";
  if (!hasTeam || !isMember) return avatar;
  return (
    <OthersCardTrigger uuid={known.uuid} name={name} avatarUrl={avatarUrl} side="right">
      {avatar}
    </OthersCardTrigger>
  );
}
