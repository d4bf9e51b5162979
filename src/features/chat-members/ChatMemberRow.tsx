import { Phone, Star, StarOff, UserMinus } from "lucide-react";
import { memo } from "react";
import { useStore } from "zustand";
import { usePersonIdOf } from "@/entities/team-overview/memberIds";
import { selectTeamMember, teamMembersStore } from "@/entities/team-overview/membersStore";
import type { MemberRole } from "@/entities/team-overview/records";
import type { ThreadPerson } from "@/features/conversation/threadData";
import { PresenceAvatar } from "@/features/user-card/PresenceAvatar";
import { UserCardTrigger } from "@/features/user-card/UserCardTrigger";
import { ignoreSecondPress } from "@/shared/lib/gestures/ignoreSecondPress";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { MemberActionsMenu } from "./MemberActionsMenu";
import { MemberRowLayout, RoleBadge } from "./MemberRowLayout";

interface ChatMemberRowProps {
  member: ThreadPerson;
  role: MemberRole | null;
  isResponsible: boolean;
  isGuest: boolean;
  isInCall: boolean;
  canAssignResponsible: boolean;
  /** With roles the actions are in a menu. */
  hasRoles: boolean;
  canPromote: boolean;
  canDemote: boolean;
  canTransferOwnership: boolean;
  canRemove: boolean;
  removeLabel?: string;
  isPending: boolean;
  onToggleResponsible?: (member: ThreadPerson) => void;
  onPromote: (member: ThreadPerson) => void;
  onDemote: (member: ThreadPerson) => void;
  onTransferOwnership?: (member: ThreadPerson) => void;
  onRemove: (member: ThreadPerson) => void;
}

export const ChatMemberRow = memo(function ChatMemberRow({
  member,
  role,
  isResponsible,
  isGuest,
  isInCall,
  canAssignResponsible,
  hasRoles,
  canRemove,
  onToggleResponsible,
  onPromote,
  onDemote,
  onTransferOwnership,
  onRemove,
  ...menu
}: ChatMemberRowProps) {
  const { t } = useI18n();
  const { id, name } = member;
  const uuid = usePersonIdOf()(id);
  const storedUrl = useStore(teamMembersStore, (state) => selectTeamMember(state, id)?.avatarUrl);
  const avatarUrl = storedUrl ?? member.avatarUrl;
  const hasActions =
    canAssignResponsible || canRemove || menu.canPromote || menu.canDemote || menu.canTransferOwnership;

  return (
    <MemberRowLayout
      name={name}
      isEmphasised={isResponsible}
      avatar={
        <span className="grid shrink-0 *:[grid-area:1/1]">
          <UserCardTrigger
            uuid={uuid}
            name={name}
            avatarUrl={avatarUrl}
            // The name belongs to it.
            className="static after:absolute after:inset-0 max-md:after:inset-0"
          >
            <PresenceAvatar userId={id} name={name} avatarUrl={avatarUrl} size="md" />
          </UserCardTrigger>
          {isResponsible && (
            <span
              role="img"
              aria-label={t("Ответственный")}
              className="pointer-events-none relative -top-0.5 -right-1 flex size-4 items-center justify-center justify-self-end rounded-full bg-primary text-primary-foreground ring-2 ring-primary-soft"
            >
              <Star aria-hidden className="size-2.5 fill-current" />
            </span>
          )}
        </span>
      }
      marks={
        <>
          <RoleBadge role={role} />
          {isGuest && <span>{t("гость")}</span>}
          {isInCall && (
            <span role="img" aria-label={t("В звонке")} title={t("В звонке")}>
              <Phone aria-hidden className="size-3.5 fill-current text-success" />
            </span>
          )}
        </>
      }
      actions={
        hasActions && (
          <>
            {canAssignResponsible && (
              <TooltipIconButton
                size="icon-sm"
                tooltip={isResponsible ? t("Снять ответственного") : t("Сделать участника ответственным")}
                className="text-muted-foreground max-md:size-touch"
                onClick={(event) => {
                  ignoreSecondPress(event);
                  onToggleResponsible?.(member);
                }}
              >
                {isResponsible ? <StarOff aria-hidden /> : <Star aria-hidden />}
              </TooltipIconButton>
            )}
            {hasRoles ? (
              <MemberActionsMenu
                {...menu}
                participantName={name}
                canRemove={canRemove}
                onPromote={() => onPromote(member)}
                onDemote={() => onDemote(member)}
                onTransferOwnership={() => onTransferOwnership?.(member)}
                onRemove={() => onRemove(member)}
              />
            ) : (
              canRemove && (
                <TooltipIconButton
                  size="icon-sm"
                  tooltip={t("Удалить участника из чата")}
                  aria-label={t("Удалить участника {{name}} из чата", { name })}
                  className="text-muted-foreground max-md:size-touch"
                  onClick={(event) => {
                    ignoreSecondPress(event);
                    onRemove(member);
                  }}
                >
                  <UserMinus aria-hidden />
                </TooltipIconButton>
              )
            )}
          </>
        )
      }
    />
  );
});
