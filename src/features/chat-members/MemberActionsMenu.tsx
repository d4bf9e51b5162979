import { Crown, Ellipsis, ShieldMinus, ShieldPlus, UserMinus } from "lucide-react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from "@/shared/ui/DropdownMenu";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";

interface MemberActionsMenuProps {
  participantName: string;
  canPromote: boolean;
  canDemote: boolean;
  canTransferOwnership: boolean;
  canRemove: boolean;
  removeLabel?: string;
  isPending: boolean;
  onPromote: () => void;
  onDemote: () => void;
  onTransferOwnership?: () => void;
  onRemove: () => void;
}

/** What one may do to somebody in a chat with roles; nothing is drawn when that is nothing. */
export function MemberActionsMenu({
  participantName,
  canPromote,
  canDemote,
  canTransferOwnership,
  canRemove,
  removeLabel,
  isPending,
  onPromote,
  onDemote,
  onTransferOwnership,
  onRemove,
}: MemberActionsMenuProps) {
  const { t } = useI18n();
  if (!canPromote && !canDemote && !canTransferOwnership && !canRemove) return null;
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        render={
          <TooltipIconButton
            size="icon-sm"
            tooltip={t("Действия с участником")}
            aria-label={t("Действия с участником {{name}}", { name: participantName })}
            className="text-muted-foreground max-md:size-touch"
          />
        }
      >
        <Ellipsis aria-hidden />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        {canPromote && (
          <DropdownMenuItem disabled={isPending} onClick={onPromote}>
            <ShieldPlus aria-hidden />
            {t("Назначить админом")}
          </DropdownMenuItem>
        )}
        {canDemote && (
          <DropdownMenuItem disabled={isPending} onClick={onDemote}>
            <ShieldMinus aria-hidden />
            {t("Снять админку")}
          </DropdownMenuItem>
        )}
        {canTransferOwnership && (
          <DropdownMenuItem disabled={isPending} onClick={onTransferOwnership}>
            <Crown aria-hidden />
            {t("Передать владение")}
          </DropdownMenuItem>
        )}
        {canRemove && (
          <DropdownMenuItem variant="destructive" disabled={isPending} onClick={onRemove}>
            <UserMinus aria-hidden />
            {removeLabel ?? t("Удалить из чата")}
          </DropdownMenuItem>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
