import { useNavigate } from "react-router";
import { useAppHotkey } from "@/shared/lib/hotkeys/useHotkey";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { homePath } from "@/shared/lib/routes/paths";
import { useSearchPanelStore } from "./searchPanelStore";

/** The search stands beside the pages of the workspace. From the settings its shortcut leads there. */
export function useSearchElsewhere(): void {
  const navigate = useNavigate();
  const search = () => {
    useSearchPanelStore.getState().openSearch();
    void navigate(homePath());
  };
  useAppHotkey("app.search", search, { enabled: !useIsMobileLayout() });
}
