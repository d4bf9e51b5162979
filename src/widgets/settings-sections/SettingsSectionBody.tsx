import { BlockedUsersList } from "@/features/block-user/BlockedUsersList";
import { AppearanceSettingsGroup } from "./AppearanceSettingsGroup";
import { IdentitySection } from "./IdentitySection";
import { LastSeenVisibilityGroup } from "./LastSeenVisibilityGroup";
import { NotificationsSettingsGroup } from "./NotificationsSettingsGroup";
import { UsernameField } from "./UsernameField";

export type SettingsSectionId = "profile" | "notifications" | "appearance" | "blocked";

export function SettingsSectionBody({ id }: { id: SettingsSectionId }) {
  switch (id) {
    case "profile":
      return (
        <div className="rounded-2xl bg-card p-6">
          <IdentitySection>
            <UsernameField />
          </IdentitySection>
        </div>
      );
    case "notifications":
      return <NotificationsSettingsGroup />;
    case "appearance":
      return <AppearanceSettingsGroup />;
    case "blocked":
      return (
        <div className="flex flex-col gap-6">
          <LastSeenVisibilityGroup />
          <BlockedUsersList />
        </div>
      );
  }
}
