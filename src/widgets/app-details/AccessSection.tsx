import { Share2, UsersRound } from "lucide-react";
import { useInstallationUsersQuery } from "@/entities/apps/queries";
import { useShareInChatStore } from "@/entities/apps/shareRequests";
import type { InstalledAppTile } from "@/features/apps/tiles";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { DetailsSection } from "./DetailsSection";
import { PeopleWithAccess } from "./PeopleWithAccess";
import { ShareLinks } from "./ShareLinks";

/** Who may use the app, and through which chats they came to it. */
export function AccessSection({ tile }: { tile: InstalledAppTile }) {
  const { t } = useI18n();
  const { id, name, app, isOwner, isBuilder } = tile;
  const { data: people = [] } = useInstallationUsersQuery(id);
  const share = () =>
    useShareInChatStore.getState().open({
      appId: id,
      name,
      description: app.description?.trim() || null,
      appGlobalId: app.appGlobalId ?? null,
    });
  if (isBuilder && people.length === 0) return null;
  return (
    <DetailsSection icon={UsersRound} title={t("Доступ")}>
      {!isBuilder && (
        <>
          <Button variant="outline" className="w-full" onClick={share}>
            <Share2 aria-hidden />
            {t("Поделиться в чате")}
          </Button>
          <ShareLinks installationId={id} />
        </>
      )}
      {(isOwner || app.role === "ADMIN") && <PeopleWithAccess installationId={id} canRemove={isOwner} />}
    </DetailsSection>
  );
}
