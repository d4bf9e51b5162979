import { AppAvatar } from "@/shared/ui/avatar/AppAvatar";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import type { Invitee } from "./AddMembersButton";

export function InviteeAvatar({ invitee, size }: { invitee: Invitee; size: "xs" | "sm" }) {
  const { name, avatarUrl, appId } = invitee;
  if (appId === undefined) return <Avatar name={name} src={avatarUrl} size={size} />;
  return (
    <AppAvatar
      appId={appId}
      avatarUrl={avatarUrl}
      fallbackName={name}
      className={size === "sm" ? "size-7 rounded-md" : "size-5 rounded-sm"}
      iconClassName={size === "sm" ? "text-tiny" : "text-[9px]"}
    />
  );
}
