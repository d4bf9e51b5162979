import { Ban, Bell, Keyboard, type LucideIcon, Palette, UserRound } from "lucide-react";
import { blockedUsersPath, profilePath } from "@/shared/lib/routes/paths";
import type { SettingsSectionId } from "@/widgets/settings-sections/SettingsSectionBody";

interface SettingsSection {
  id: SettingsSectionId;
  title: string;
  path: string;
  Icon: LucideIcon;
  /** Phones do without it. */
  isWideOnly?: boolean;
}

/** In the order in which they are read. */
export const SETTINGS_SECTIONS: readonly SettingsSection[] = [
  { id: "profile", title: "Профиль", path: profilePath(), Icon: UserRound },
  { id: "notifications", title: "Уведомления", path: "/profile/notifications", Icon: Bell },
  { id: "appearance", title: "Внешний вид", path: "/profile/appearance", Icon: Palette },
  {
    id: "hotkeys",
    title: "Горячие клавиши",
    path: "/profile/hotkeys",
    Icon: Keyboard,
    isWideOnly: true,
  },
  { id: "blocked", title: "Заблокированные", path: blockedUsersPath(), Icon: Ban },
];

export const findSection = (id: string | null) => SETTINGS_SECTIONS.find((section) => section.id === id);

export const sectionFromPath = (path: string) =>
  SETTINGS_SECTIONS.find((section) => section.path === path.replace(/\/$/, ""));

const WALLET_PAGES: Readonly<Record<string, string>> = {
  "/billing": "Кошелёк",
  "/billing/purchase": "Пополнение",
  "/billing/subscription": "Подписка",
  "/billing/history": "История",
  "/billing/payments": "История",
};
export const walletPageTitle = (path: string) => WALLET_PAGES[path.replace(/\/$/, "")];

/** Leads to no row, but to the other accounts. */
export const ADD_ACCOUNT = "Добавить аккаунт";

/** Single rows that can be searched for, by the label that the row has. */
const SEARCHED_ROWS: readonly { label: string; sectionId: SettingsSectionId }[] = [
  { label: "Username", sectionId: "profile" },
  { label: "Визитка и QR-код", sectionId: "profile" },
  { label: "На рабочем столе", sectionId: "notifications" },
  { label: "Звук новых сообщений", sectionId: "notifications" },
  { label: "Звук отправки сообщений", sectionId: "notifications" },
  { label: "Тема", sectionId: "appearance" },
  { label: "Язык", sectionId: "appearance" },
  { label: "Поиск по рабочему пространству", sectionId: "hotkeys" },
  { label: "Редактировать последнее сообщение", sectionId: "hotkeys" },
  { label: "Жирный", sectionId: "hotkeys" },
  { label: "Ссылка", sectionId: "hotkeys" },
  { label: "Время последнего визита", sectionId: "blocked" },
  { label: ADD_ACCOUNT, sectionId: "profile" },
];

export interface RowHit {
  label: string;
  section: SettingsSection;
}

/** Without a query these are all sections. */
export function searchSettings(query: string, translate: (text: string) => string, isPhone: boolean) {
  const sought = query.trim().toLowerCase();
  const shown = SETTINGS_SECTIONS.filter(({ isWideOnly }) => !isPhone || !isWideOnly);
  const isHit = (text: string) => translate(text).toLowerCase().includes(sought);
  return {
    sections: shown.filter(({ title }) => isHit(title)),
    rows: SEARCHED_ROWS.flatMap(({ label, sectionId }): RowHit[] => {
      const section = shown.find(({ id }) => id === sectionId);
      return sought && section && isHit(label) ? [{ label, section }] : [];
    }),
  };
}
