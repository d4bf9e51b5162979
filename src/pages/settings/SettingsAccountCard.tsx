/*
 * Draws the signed-in account as a navigation row with a toggle over it, and below it a foldable
 * list of the other accounts plus a row for adding one. Profile data comes from the profile hooks,
 * while the list, the switching and the confirmation dialog's props come from the account
 * switcher. Whether the list is open is held by the parent, which can therefore unfold it from
 * elsewhere. A lock from the parent or a switch in progress disables the rows that would leave the
 * current account.
 */
import { ChevronDown, LoaderCircle, Plus } from "lucide-react";
import { useOwnUsername } from "@/entities/users/queries";
import { LeaveAccountDialog } from "@/features/accounts/LeaveAccountDialog";
import { useAccountSwitcher } from "@/features/accounts/useAccountSwitcher";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { Skeleton, SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { useProfileSettings } from "@/widgets/settings-sections/useProfileSettings";
import { SettingsNavIcon, SettingsNavRow } from "./SettingsNavRow";

interface SettingsAccountCardProps {
  active: boolean;
  expanded: boolean;
  /**
   * Asks the parent to flip expanded; the card keeps no copy of its own, so nothing moves until
   * the prop changes.
   */
  onToggle: () => void;
  onOpenProfile: () => void;
  /** Why nobody can leave the account now. */
  lockedReason: string | null;
}

/** Who is signed in; folded out, who else is. */
export function SettingsAccountCard({
  active,
  expanded,
  onToggle,
  onOpenProfile,
  lockedReason,
}: SettingsAccountCardProps) {
  const { t } = useI18n();
  const { name, avatarUrl, isLoading } = useProfileSettings();
  const { username } = useOwnUsername();
  // busyId holds either the id of the account being switched to or "add", and null when idle; the
  // spinner is placed by comparing against it. The question object is spread whole into the dialog
  // at the end.
  const { accounts, activeId, busyId, jurisdictionLabel, switchTo, addAccount, question } =
    useAccountSwitcher();
  // Either cause locks all the account rows at once, so a second switch cannot be started from
  // here while one runs. Opening the profile and folding the list stay possible.
  const isLocked = lockedReason !== null || busyId !== null;
  // Uses || so that an empty name is replaced as well; the avatar gets the same fallback, keeping
  // it in step with the title.
  const shownName = name || t("Пользователь");

  // The toggle is a sibling laid over the row because a button may not contain another button; the
  // empty w-8 trailing span keeps the title from running under it. Folded rows stay mounted so the
  // grid height can animate between 0fr and 1fr, and inert keeps them out of focus and the
  // accessibility tree meanwhile. Names sit in bdi so that right-to-left ones do not reorder the
  // text around them.
  return (
    <div>
      <div className="relative">
        <SettingsNavRow
          title={isLoading ? <SkeletonLine className="w-28" /> : <bdi>{shownName}</bdi>}
          sub={username ? `@${username}` : t("Профиль")}
          leading={
            isLoading ? (
              <Skeleton className="size-12 rounded-full" />
            ) : (
              <Avatar name={shownName} src={avatarUrl} size="xl" />
            )
          }
          trailing={<span className="w-8" />}
          active={active}
          onClick={onOpenProfile}
        />
        <TooltipIconButton
          tooltip={t("Другие аккаунты")}
          aria-expanded={expanded}
          onClick={onToggle}
          className="absolute inset-y-0 end-2 my-auto rounded-full max-md:size-touch"
        >
          <ChevronDown
            className={mergeClassNames("transition-transform duration-panel", expanded && "rotate-180")}
          />
        </TooltipIconButton>
      </div>
      <div
        inert={!expanded}
        className={mergeClassNames(
          "grid transition-[grid-template-rows] duration-sheet ease-out",
          expanded ? "grid-rows-[1fr]" : "grid-rows-[0fr]",
        )}
      >
        <div className="min-h-0 overflow-hidden">
          {accounts
            .filter(({ id }) => id !== activeId)
            .map((account) => (
              <SettingsNavRow
                key={account.id}
                size="compact"
                title={<bdi>{account.name || t("Аккаунт")}</bdi>}
                sub={jurisdictionLabel(account)}
                leading={<Avatar name={account.name || "?"} src={account.avatarUrl} size="sm" />}
                trailing={
                  busyId === account.id && (
                    <LoaderCircle role="img" aria-label={t("Переключаем…")} className="size-4 animate-spin" />
                  )
                }
                disabled={isLocked}
                onClick={() => switchTo(account.id)}
              />
            ))}
          <SettingsNavRow
            size="compact"
            title={<span className="text-primary">{t("Добавить аккаунт")}</span>}
            leading={
              <SettingsNavIcon small>
                {busyId === "add" ? <LoaderCircle className="animate-spin" /> : <Plus />}
              </SettingsNavIcon>
            }
            disabled={isLocked}
            onClick={addAccount}
          />
          {lockedReason && <p className="px-3 py-1 text-muted-foreground text-xs">{lockedReason}</p>}
        </div>
      </div>
      <LeaveAccountDialog {...question} />
    </div>
  );
}
