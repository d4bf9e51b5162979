import { X } from "lucide-react";
import { Navigate, useLocation, useNavigate } from "react-router";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { homePath, profilePath, settingsPath } from "@/shared/lib/routes/paths";
import { useInSettingsShell } from "@/shared/ui/settings/settingsShell";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { AppearanceSettingsGroup } from "@/widgets/settings-sections/AppearanceSettingsGroup";
import { DeleteAccountButton } from "@/widgets/settings-sections/DeleteAccountButton";
import { IdentitySection } from "@/widgets/settings-sections/IdentitySection";
import { NotificationsSettingsGroup } from "@/widgets/settings-sections/NotificationsSettingsGroup";
import { SessionSettingsGroup } from "@/widgets/settings-sections/SessionSettingsGroup";
import { SettingsSectionBody } from "@/widgets/settings-sections/SettingsSectionBody";
import { TeamsSettingsGroup } from "@/widgets/settings-sections/TeamsSettingsGroup";
import { sectionFromPath } from "./sections";

/** One section as a page of its own; all of them where the settings have no frame. */
export default function ProfilePage() {
  const section = sectionFromPath(useLocation().pathname);
  if (!useInSettingsShell()) {
    return section?.id === "profile" ? <WholeProfile /> : <Navigate replace to={profilePath()} />;
  }
  if (!section || section.isWideOnly) return <Navigate replace to={settingsPath()} />;
  return (
    <div className="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto px-3 pt-2 pb-24">
      <SettingsSectionBody id={section.id} />
      {section.id === "profile" && <DeleteAccountButton />}
    </div>
  );
}

function WholeProfile() {
  const { t } = useI18n();
  const navigate = useNavigate();
  return (
    <div className="h-full overflow-y-auto">
      <div className="mx-auto flex max-w-2xl flex-col gap-8 px-3 pb-16 md:px-6">
        <header className="flex h-header items-center gap-2">
          <TooltipIconButton tooltip={t("Закрыть настройки")} onClick={() => void navigate(homePath())}>
            <X />
          </TooltipIconButton>
          <h1 className="font-semibold text-message">{t("Профиль")}</h1>
        </header>
        <IdentitySection />
        <AppearanceSettingsGroup />
        <NotificationsSettingsGroup />
        <TeamsSettingsGroup />
        <SessionSettingsGroup />
      </div>
    </div>
  );
}
