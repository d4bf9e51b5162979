import { InviteLinksList } from "@/features/invite-links/InviteLinksList";
import { useInviteLinks } from "@/features/invite-links/useInviteLinks";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { RefreshFailedBanner } from "@/shared/ui/dialogs/RefreshFailedBanner";
import { SettingsCard, SettingsSection } from "@/shared/ui/settings/SettingsCard";

export function InvitesSection({ teamId, streamId }: { teamId: string; streamId: string }) {
  const { t } = useI18n();
  const { items, error, forbidden, onRetry, ...actions } = useInviteLinks({
    teamId,
    kind: "stream",
    resourceId: streamId,
  });
  if (forbidden) return null;
  return (
    <SettingsCard>
      <SettingsSection
        id="stream-invites"
        title={t("Приглашения")}
        subtitle={t("Ссылки-приглашения для вступления в команду.")}
      >
        {error ? (
          <RefreshFailedBanner
            label={error}
            onRetry={onRetry}
            className="rounded-lg border-0 bg-accent px-2.5"
          />
        ) : (
          <InviteLinksList links={items} {...actions} />
        )}
      </SettingsSection>
    </SettingsCard>
  );
}
