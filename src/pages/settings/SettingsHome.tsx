import { Navigate } from "react-router";
import { useIsFixedMobile } from "@/shared/lib/platform/useIsFixedMobile";
import { profilePath } from "@/shared/lib/routes/paths";
import { SettingsNav } from "./SettingsNav";

/** Phones choose a section on a page of its own; elsewhere the choice stands beside the settings. */
export default function SettingsHome() {
  return useIsFixedMobile() ? <SettingsNav variant="page" /> : <Navigate replace to={profilePath()} />;
}
