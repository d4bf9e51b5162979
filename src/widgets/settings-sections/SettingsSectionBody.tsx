import { BlockedUsersList } from "@/features/block-user/BlockedUsersList";
import { AppearanceSettingsGroup } from "./AppearanceSettingsGroup";
import { FormattingHelpGroup } from "./FormattingHelpGroup";
import { HotkeysSettingsGroup } from "./HotkeysSettingsGroup";
import { LastSeenVisibilityGroup } from "./LastSeenVisibilityGroup";
import { NotificationsSettingsGroup } from "./NotificationsSettingsGroup";
import { ProfileCardSection } from "./ProfileCardSection";

export type SettingsSectionId = "profile" | "notifications" | "appearance" | "hotkeys" | "blocked";

interface SettingsSectionBodyProps {
  id: SettingsSectionId;
  /** It is being read, and not one that stands above or below it. */
  isRead?: boolean;
}

export function SettingsSectionBody({ id, isRead = true }: SettingsSectionBodyProps) {
  switch (id) {
    case "profile":
      return <ProfileCardSection />;
    case "notifications":
      return <NotificationsSettingsGroup />;
    case "appearance":
      return <AppearanceSettingsGroup />;
    case "hotkeys":
      return (
        <div className="flex flex-col gap-8">
          <HotkeysSettingsGroup armed={isRead} />
          <FormattingHelpGroup />
        </div>
      );
    case "blocked":
      return (
        <div className="flex flex-col gap-6">
          <LastSeenVisibilityGroup />
          <BlockedUsersList />
        </div>
      );
  }
}
