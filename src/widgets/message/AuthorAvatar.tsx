import { useStore } from "zustand";
import { useMemberUuidResolver } from "@/entities/team-overview/memberIds";
import { selectTeamMember, teamMembersStore } from "@/entities/team-overview/membersStore";
import type { MessageViewAuthor } from "@/features/conversation/messageView";
import { BotProfilePopover } from "@/features/user-card/BotProfilePopover";
import { PresenceAvatar } from "@/features/user-card/PresenceAvatar";
import { UserCardTrigger } from "@/features/user-card/UserCardTrigger";

/** The face beside the first message of a group, with the card of whoever it belongs to. */
export function AuthorAvatar({ author, hasTeam }: { author: MessageViewAuthor; hasTeam: boolean }) {
  const { id, name, digitalUserId, channelId, contactId, isBridgeUser } = author;
  const memberAvatarUrl = useStore(teamMembersStore, (state) => selectTeamMember(state, id)?.avatarUrl);
  const uuidOf = useMemberUuidResolver();
  const avatarUrl = author.avatar_url ?? memberAvatarUrl ?? null;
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
    <UserCardTrigger uuid={uuidOf(id)} name={name} avatarUrl={avatarUrl} side="right">
      {avatar}
    </UserCardTrigger>
  );
}
