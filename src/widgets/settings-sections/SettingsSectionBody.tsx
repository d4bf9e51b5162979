import { BlockedUsersList } from "@/features/block-user/BlockedUsersList";
import { AppearanceSettingsGroup } from "./AppearanceSettingsGroup";
import { LastSeenVisibilityGroup } from "./LastSeenVisibilityGroup";
import { NotificationsSettingsGroup } from "./NotificationsSettingsGroup";
import { ProfileCardSection } from "./ProfileCardSection";

export type SettingsSectionId = "profile" | "notifications" | "appearance" | "blocked";

export function SettingsSectionBody({ id }: { id: SettingsSectionId }) {
  switch (id) {
    case "profile":
      return <ProfileCardSection />;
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
