import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useTeamQuery } from "@/entities/teams/queries";
import type { TeamInviteKey } from "@/entities/teams/records";
import {
  generateTeamInviteKeys,
  listTeamInviteKeys,
  revokeTeamInviteKey,
} from "@/entities/teams/settingsApi";
import { ASK_FOR_NEWCOMERS_MS } from "@/features/invite-links/askForNewcomers";
import { InviteLinksList } from "@/features/invite-links/InviteLinksList";
import { teamLinksKey } from "@/features/invite-links/revokeAfterRemoval";
import { getPublicOrigin } from "@/shared/config/publicOrigin";
import { copyWithToast } from "@/shared/lib/copyWithToast";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";
import { SettingsCard, SettingsSection } from "@/shared/ui/settings/SettingsCard";

export function TeamInvitesSection({ teamId }: { teamId: string }) {
  const { t } = useI18n();
  const client = useQueryClient();
  const queryKey = teamLinksKey(teamId);
  const { data = [], refetch } = useQuery({ queryKey, queryFn: () => listTeamInviteKeys(teamId) });
  useTeamQuery(teamId, data.length > 0 && ASK_FOR_NEWCOMERS_MS);

  const generate = async () => {
    try {
      await generateTeamInviteKeys(teamId);
      await refetch();
    } catch {
      appToast.error(t("Не удалось сгенерировать ссылку приглашения"));
    }
  };
  const remove = async (key: string) => {
    try {
      await revokeTeamInviteKey(teamId, key);
      client.setQueryData<TeamInviteKey[]>(queryKey, (keys) => keys?.filter((other) => other.key !== key));
    } catch {
      appToast.error(t("Не удалось удалить ссылку приглашения"));
    }
  };
  return (
    <SettingsCard>
      <SettingsSection
        id="teamMembers"
        title={t("Приглашение")}
        subtitle={t("Сгенерируйте ссылку, чтобы пригласить участника")}
      >
        <InviteLinksList
          links={data.map(({ key, inviteUrl }) => ({ key, url: withPublicOrigin(inviteUrl) }))}
          onGenerate={generate}
          onDelete={remove}
          onCopy={(url) =>
            void copyWithToast(url, t("Ссылка скопирована"), t("Не удалось скопировать ссылку"))
          }
        />
      </SettingsSection>
    </SettingsCard>
  );
}

/** The service may name the path alone. */
const withPublicOrigin = (url: string) =>
  /^(https?:)?\/\//i.test(url) ? url : `${getPublicOrigin().replace(/\/+$/, "")}/${url.replace(/^\/+/, "")}`;
