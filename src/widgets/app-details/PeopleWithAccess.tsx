import { useQueryClient } from "@tanstack/react-query";
import { ChevronDown, LoaderCircle } from "lucide-react";
import { ACCESS_TYPES, accessTypeLabel } from "@/entities/apps/access";
import { useRemoveInstallationUserMutation, useSetInstallationUserAccess } from "@/entities/apps/mutations";
import { useInstallationUsersQuery } from "@/entities/apps/queries";
import { type AccessType, parseAccessType } from "@/entities/apps/records";
import { linksToApp } from "@/entities/apps/shareLinks";
import { appsErrorText } from "@/entities/apps/texts";
import { useTeamOverviewSelect } from "@/entities/team-overview/queries";
import { selectTeamUsers } from "@/entities/team-overview/selectors";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { activeTeam } from "@/entities/teams/useTeamMutation";
import { findMember } from "@/entities/users/records";
import { offerToRevoke } from "@/features/invite-links/revokeAfterRemoval";
import { PresenceAvatar } from "@/features/user-card/PresenceAvatar";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";
import { Button } from "@/shared/ui/Button";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuTrigger,
} from "@/shared/ui/DropdownMenu";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { formatDetailDate } from "./detailTexts";

interface PeopleWithAccessProps {
  installationId: string;
  canRemove: boolean;
}

/** One change at a time. */
export function PeopleWithAccess({ installationId: appId, canRemove }: PeopleWithAccessProps) {
  const { t } = useI18n();
  const client = useQueryClient();
  const { data: people = [] } = useInstallationUsersQuery(appId);
  const { data: members = [] } = useTeamOverviewSelect(useActiveWorkspaceId(), selectTeamUsers);
  const reactions = {
    onError: (error: Error) =>
      void appToast.error(appsErrorText(error, t("Не удалось изменить доступ — попробуйте ещё раз"))),
  };
  const change = useSetInstallationUserAccess(reactions);
  const removal = useRemoveInstallationUserMutation({
    ...reactions,
    onSuccess: () => void offerToRevoke(client, linksToApp(activeTeam(), appId)),
  });
  const busy = [change, removal].find(({ isPending }) => isPending)?.variables?.userId;
  if (people.length === 0) return null;
  return (
    <>
      <h4 className="mt-3 font-medium text-muted-foreground text-xs">{t("Доступ есть у")}</h4>
      {people.map(({ id: userId, createdAt, accessType = "USER" }) => {
        const member = findMember(members, userId);
        const name = member?.name?.trim() || userId;
        return (
          <div key={userId} className="flex min-h-12 items-center gap-2.5">
            <PresenceAvatar userId={userId} name={name} avatarUrl={member?.avatarUrl} />
            <span className="min-w-0 flex-1">
              <span className="block truncate font-medium">{name}</span>
              {createdAt && (
                <span className="block text-muted-foreground text-xs">
                  {t("Доступ с {{date}}", { date: formatDetailDate(createdAt) })}
                </span>
              )}
            </span>
            {busy === userId ? (
              <LoaderCircle aria-hidden className="size-4 animate-spin text-muted-foreground" />
            ) : (
              <AccessTypePicker
                name={name}
                value={accessType}
                disabled={busy !== undefined}
                onChange={(accessType) => change.mutate({ appId, userId, accessType })}
              />
            )}
            {canRemove && (
              <Button
                variant="ghost"
                size="sm"
                className="-mr-2 text-muted-foreground max-md:h-10"
                disabled={busy !== undefined}
                onClick={() => removal.mutate({ appId, userId })}
              >
                {t("Убрать")}
              </Button>
            )}
          </div>
        );
      })}
      <p className="mt-1 text-muted-foreground text-xs">
        {t(
          "«Управлять» — настройки, запуск и остановка, ссылки в чаты. Удалить приложение может только владелец",
        )}
      </p>
    </>
  );
}

interface AccessTypePickerProps {
  name: string;
  value: AccessType;
  disabled: boolean;
  onChange(value: AccessType): void;
}

function AccessTypePicker({ name, value, disabled, onChange }: AccessTypePickerProps) {
  const { t } = useI18n();
  const access = accessTypeLabel(value);
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        disabled={disabled}
        aria-label={t("Права {{name}}: {{access}}", { name, access })}
        className={mergeClassNames(
          "flex h-7 shrink-0 items-center gap-1 rounded-full pr-2 pl-3 font-medium text-xs outline-none focus-visible:focus-ring disabled:opacity-45 max-md:h-10",
          value === "ADMIN" ? "bg-primary-soft text-primary" : "bg-accent text-muted-foreground",
        )}
      >
        {access}
        <ChevronDown aria-hidden className="size-3.5" />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuRadioGroup
          value={value}
          onValueChange={(picked) => {
            const next = parseAccessType(picked);
            if (next && next !== value) onChange(next);
          }}
        >
          {ACCESS_TYPES.map((type) => (
            <DropdownMenuRadioItem key={type} value={type} closeOnClick>
              {accessTypeLabel(type)}
            </DropdownMenuRadioItem>
          ))}
        </DropdownMenuRadioGroup>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
