import { useEffect } from "react";
import { useViewerStore } from "@/entities/users/viewerStore";
import { readJurisdictionChoice } from "@/shared/config/jurisdictionStorage";
import { readSavedAccounts, setActiveAccount, upsertSavedAccount } from "./savedAccounts";

/** Gives the saved account its name, picture and region once the profile is known. */
export function useRegisterViewerAccount(isEnabled: boolean): void {
  const viewer = useViewerStore((state) => state.viewer);
  const id = viewer?.uuid;
  const name = viewer?.name ?? "";
  const avatarUrl = viewer?.avatarUrl ?? null;

  useEffect(() => {
    if (!isEnabled || !id) return;
    upsertSavedAccount({ id, name, avatarUrl, jurisdiction: readJurisdictionChoice() });
    if (readSavedAccounts().activeId === null) setActiveAccount(id);
  }, [isEnabled, id, name, avatarUrl]);
}
