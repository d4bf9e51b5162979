import { Navigate, useLocation } from "react-router";
import { meProfilePath, profilePath, settingsPath } from "@/shared/lib/routes/paths";
import { walletPath } from "@/shared/lib/routes/walletPaths";
import { useInSettingsShell } from "@/shared/ui/settings/settingsShell";
import { DeleteAccountButton } from "@/widgets/settings-sections/DeleteAccountButton";
import { SettingsSectionBody } from "@/widgets/settings-sections/SettingsSectionBody";
import { sectionAmongOthers } from "./sections";

/** One section as a page of its own. Where the settings have no frame, all of them stand in the personal space. */
export default function ProfilePage() {
  const section = sectionAmongOthers(useLocation().pathname);
  if (!useInSettingsShell()) {
    return <Navigate replace to={meProfilePath()} />;
  }
  if (!section) return <Navigate replace to={profilePath()} />;
  if (section.isWideOnly) return <Navigate replace to={settingsPath()} />;
  if (section.id === "wallet") return <Navigate replace to={walletPath()} />;
  return (
    <div className="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto px-3 pt-2 pb-24">
      <SettingsSectionBody id={section.id} />
      {section.id === "profile" && <DeleteAccountButton />}
    </div>
  );
}
