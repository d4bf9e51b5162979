import { X } from "lucide-react";
import type { MemberRole } from "@/entities/team-overview/records";
import { BotProfilePopover } from "@/features/user-card/BotProfilePopover";
import { useBotOwner } from "@/features/user-card/useBotOwner";
import { ignoreSecondPress } from "@/shared/lib/gestures/ignoreSecondPress";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { AppAvatar } from "@/shared/ui/avatar/AppAvatar";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { MemberActionsMenu } from "./MemberActionsMenu";
import { MemberRowLayout, RoleBadge } from "./MemberRowLayout";

interface ChatAppRowProps {
  app: { id: string; appId: string; name: string; avatarUrl: string | null };
  role: MemberRole | null;
  canPromote: boolean;
  canDemote: boolean;
  canRemove: boolean;
  removeLabel?: string;
  isPending: boolean;
  onPromote: () => void;
  onDemote: () => void;
  onRemove: () => void;
}

export function ChatAppRow({ app, role, canRemove, onRemove, ...menu }: ChatAppRowProps) {
  const { t } = useI18n();
  const { id, appId, name, avatarUrl } = app;
  const hasActions = canRemove || menu.canPromote || menu.canDemote;
  return (
    <MemberRowLayout
      name={name}
      note={<BotOwnerLabel botId={id} />}
      avatar={
        <BotProfilePopover botId={id} name={name} avatarUrl={avatarUrl} className="rounded-lg">
          <AppAvatar
            appId={appId}
            avatarUrl={avatarUrl}
            fallbackName={name}
            className="size-8 rounded-lg"
            iconClassName="text-xs"
          />
        </BotProfilePopover>
      }
      marks={<RoleBadge role={role} />}
      actions={
        hasActions &&
        (role ? (
          <MemberActionsMenu
            {...menu}
            participantName={name}
            canTransferOwnership={false}
            canRemove={canRemove}
            onRemove={onRemove}
          />
        ) : (
          <TooltipIconButton
            size="icon-sm"
            tooltip={t("Убрать приложение из чата")}
            aria-label={t("Убрать приложение {{name}} из чата", { name })}
            className="text-muted-foreground max-md:size-touch"
            onClick={(event) => {
              ignoreSecondPress(event);
              onRemove();
            }}
          >
            <X aria-hidden />
          </TooltipIconButton>
        ))
      }
    />
  );
}

function BotOwnerLabel({ botId }: { botId: string }) {
  const { t } = useI18n();
  const owner = useBotOwner(botId);
  if (!owner?.label) return null;
  return (
    <span className="truncate text-muted-foreground text-tiny">
      {owner.isMe ? t("Ваш бот") : t("Бот: {{name}}", { name: owner.label })}
    </span>
  );
}
