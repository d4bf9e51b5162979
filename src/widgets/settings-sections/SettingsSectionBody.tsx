/*
 * Maps a section id to the components that make up that section of the settings. Most ids lead to
 * a single component; calls, hotkeys and blocked stack several in a column. The sections take care
 * of their own data, so little more than the id passes through here.
 */
import { BlockedUsersList } from "@/features/block-user/BlockedUsersList";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { AppearanceSettingsGroup } from "./AppearanceSettingsGroup";
import { AppSettingsSection } from "./AppSettingsSection";
import { CallDeviceSettingsGroup } from "./CallDeviceSettingsGroup";
import { CallHotkeySettingsGroup } from "./CallHotkeySettingsGroup";
import { CallTranscriptionGroup } from "./CallTranscriptionGroup";
import { FormattingHelpGroup } from "./FormattingHelpGroup";
import { HotkeysSettingsGroup } from "./HotkeysSettingsGroup";
import { LastSeenVisibilityGroup } from "./LastSeenVisibilityGroup";
import { NotificationsSettingsGroup } from "./NotificationsSettingsGroup";
import { ProfileCardSection } from "./ProfileCardSection";
import { StorageSection } from "./StorageSection";
import { WalletSettingsSection } from "./WalletSettingsSection";

/**
 * The switch below has no default: a new id needs its own case, or the component returns undefined
 * and the section stays empty.
 */
export type SettingsSectionId =
  "profile" | "wallet" | "notifications" | "appearance" | "calls" | "hotkeys" | "blocked" | "storage" | "app";

interface SettingsSectionBodyProps {
  id: SettingsSectionId;
  /** The section is being read, and not one that stands above or below it. */
  isRead: boolean;
}

export function SettingsSectionBody({ id, isRead }: SettingsSectionBodyProps) {
  const { t } = useI18n();
  switch (id) {
    case "profile":
      return <ProfileCardSection />;
    case "wallet":
      return <WalletSettingsSection />;
    case "notifications":
      return <NotificationsSettingsGroup />;
    case "appearance":
      return <AppearanceSettingsGroup />;
    case "calls":
      return (
        <div className="flex flex-col gap-6">
          <CallDeviceSettingsGroup />
          <CallTranscriptionGroup />
          <CallHotkeySettingsGroup />
        </div>
      );
    case "hotkeys":
      // Several sections can be on the page at once, so the hotkeys group is armed just while this
      // one is being read.
      return (
        <div className="flex flex-col gap-8">
          <HotkeysSettingsGroup armed={isRead} />
          <FormattingHelpGroup />
        </div>
      );
    case "blocked":
      // LastSeenVisibilityGroup may render nothing, and then the blocked list stands alone in the
      // column.
      return (
        <div data-settings-row={t("Заблокированные")} className="flex flex-col gap-6 rounded-lg">
          <LastSeenVisibilityGroup />
          <BlockedUsersList />
        </div>
      );
    case "storage":
      return <StorageSection />;
    case "app":
      return <AppSettingsSection />;
  }
}
