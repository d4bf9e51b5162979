import { Navigate, useLocation } from "react-router";
import { meProfilePath, profilePath, settingsPath } from "@/shared/lib/routes/paths";
import { useInSettingsShell } from "@/shared/ui/settings/settingsShell";
import { sectionAmongOthers, wholeSectionPath } from "./sections";

/** Leads on from where no section is shown. Where the settings have no frame, all stand in the personal space. */
export default function ProfilePage() {
  const section = sectionAmongOthers(useLocation().pathname);
  const whole = section ? wholeSectionPath(section.id) : profilePath();
  const path = useInSettingsShell() ? (section?.isWideOnly ? settingsPath() : whole) : meProfilePath();
  return <Navigate replace to={path} />;
}
