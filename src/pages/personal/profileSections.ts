/*
 * Lists the profile's sections once for both of their readers: the page, which renders the
 * content, and the navigation, which renders the labels. The shared id ties the two together, so
 * it has to be unique in the document.
 */
import { Bell, LogOut, type LucideIcon, Palette, UserRound, UsersRound } from "lucide-react";
import type { ComponentType } from "react";
import { AppearanceSettingsGroup } from "@/widgets/settings-sections/AppearanceSettingsGroup";
import { IdentitySection } from "@/widgets/settings-sections/IdentitySection";
import { NotificationsSettingsGroup } from "@/widgets/settings-sections/NotificationsSettingsGroup";
import { SessionSettingsGroup } from "@/widgets/settings-sections/SessionSettingsGroup";
import { TeamsSettingsGroup } from "@/widgets/settings-sections/TeamsSettingsGroup";

interface ProfileSection {
  /** Of its element on the page. */
  id: string;
  /**
   * Goes through t() where it is shown, as does the heading; here it is the untranslated text.
   */
  label: string;
  Icon: LucideIcon;
  /** Above this section in the navigation. */
  heading?: string;
  /**
   * Leaves the section out of the mobile navigation and unmarked in the wide one.
   */
  isDestructive?: boolean;
  /**
   * Rendered without props, so it has to get its data itself.
   */
  Content: ComponentType;
}

/** In the order in which they are read. */
export const PROFILE_SECTIONS: readonly ProfileSection[] = [
  {
    id: "userName",
    label: "Имя и аватар",
    Icon: UserRound,
    heading: "Профиль",
    Content: IdentitySection,
  },
  { id: "theme", label: "Тема", Icon: Palette, Content: AppearanceSettingsGroup },
  { id: "notifications", label: "Уведомления", Icon: Bell, Content: NotificationsSettingsGroup },
  {
    id: "teamsList",
    label: "Тимы",
    Icon: UsersRound,
    heading: "Рабочее пространство",
    Content: TeamsSettingsGroup,
  },
  { id: "dangerZone", label: "Выход", Icon: LogOut, isDestructive: true, Content: SessionSettingsGroup },
];
