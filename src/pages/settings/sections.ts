import {
  Ban,
  Bell,
  HardDrive,
  Keyboard,
  type LucideIcon,
  Palette,
  Phone,
  Smartphone,
  UserRound,
  Wallet,
} from "lucide-react";
import { isPathInside } from "@/shared/lib/routes/parsers";
import { profilePath } from "@/shared/lib/routes/paths";
import { walletPath } from "@/shared/lib/routes/walletPaths";
import { matchesSearchText } from "@/shared/lib/text/matchesSearchText";
import type { SettingsSectionId } from "@/widgets/settings-sections/SettingsSectionBody";

interface SettingsSection {
  id: SettingsSectionId;
  title: string;
  Icon: LucideIcon;
  /** Phones do without it. */
  isWideOnly?: boolean;
}

/** In the order in which they are read. */
export const SETTINGS_SECTIONS: readonly SettingsSection[] = [
  { id: "profile", title: "Профиль", Icon: UserRound },
  { id: "wallet", title: "Кошелёк", Icon: Wallet },
  { id: "notifications", title: "Уведомления", Icon: Bell },
  { id: "appearance", title: "Внешний вид", Icon: Palette },
  { id: "calls", title: "Звонки", Icon: Phone },
  { id: "hotkeys", title: "Горячие клавиши", Icon: Keyboard, isWideOnly: true },
  { id: "blocked", title: "Заблокированные", Icon: Ban },
  { id: "storage", title: "Данные и память", Icon: HardDrive },
  { id: "app", title: "Приложение", Icon: Smartphone },
];

export const findSection = (id: string | null) => SETTINGS_SECTIONS.find((section) => section.id === id);

/** Where the section stands among the others. */
export const settingsSectionPath = (id: SettingsSectionId) =>
  id === "profile" ? profilePath() : `${profilePath()}/${id}`;

/** Where it is whole: the wallet has pages of its own. */
export const wholeSectionPath = (id: SettingsSectionId) =>
  id === "wallet" ? walletPath() : settingsSectionPath(id);

/** Whether phones show it by itself. */
export const hasPhonePage = ({ id, isWideOnly }: SettingsSection) =>
  !isWideOnly && wholeSectionPath(id) === settingsSectionPath(id);

export const sectionAmongOthers = (path: string) =>
  SETTINGS_SECTIONS.find(({ id }) => settingsSectionPath(id) === path.replace(/\/$/, ""));

export const sectionFromPath = (path: string) =>
  isPathInside(path, walletPath()) ? findSection("wallet") : sectionAmongOthers(path);

const WALLET_PAGES = [
  { path: "/billing/purchase", title: "Пополнение" },
  { path: "/billing/subscription", title: "Подписка" },
  { path: "/billing/history", title: "История" },
  { path: "/billing/payments", title: "История" },
];
export const settingsTitleForPath = (path: string) =>
  WALLET_PAGES.find((page) => isPathInside(path, page.path))?.title ?? sectionFromPath(path)?.title;

/** Leads to no row, but to the other accounts. */
export const ADD_ACCOUNT = "Добавить аккаунт";

interface SearchedRow {
  label: string;
  sectionId: SettingsSectionId;
  /** Browsers have no such row. */
  isDesktopOnly?: boolean;
}

/** Single rows that can be searched for, by the label that the row has. */
export const SEARCHED_ROWS: readonly SearchedRow[] = [
  { label: "Username", sectionId: "profile" },
  { label: "Визитка и QR-код", sectionId: "profile" },
  { label: "Пополнить", sectionId: "wallet" },
  { label: "Подписка", sectionId: "wallet" },
  { label: "История и платежи", sectionId: "wallet" },
  { label: "Ввести промокод", sectionId: "wallet" },
  { label: "Предупреждать, когда остаток ниже", sectionId: "wallet" },
  { label: "На рабочем столе", sectionId: "notifications" },
  { label: "Звук новых сообщений", sectionId: "notifications" },
  { label: "Звук отправки сообщений", sectionId: "notifications" },
  { label: "Тема", sectionId: "appearance" },
  { label: "Язык", sectionId: "appearance" },
  { label: "Микрофон", sectionId: "calls" },
  { label: "Камера", sectionId: "calls" },
  { label: "Динамики", sectionId: "calls" },
  { label: "Демонстрация экрана", sectionId: "calls" },
  { label: "Поиск по рабочему пространству", sectionId: "hotkeys" },
  { label: "Редактировать последнее сообщение", sectionId: "hotkeys" },
  { label: "Жирный", sectionId: "hotkeys" },
  { label: "Ссылка", sectionId: "hotkeys" },
  { label: "Заблокированные", sectionId: "blocked" },
  { label: "Время последнего визита", sectionId: "blocked" },
  { label: "Очистить память", sectionId: "storage" },
  { label: "Максимальный объём памяти", sectionId: "storage", isDesktopOnly: true },
  { label: "Хранить медиа", sectionId: "storage", isDesktopOnly: true },
  { label: "Запускать при входе в систему", sectionId: "app", isDesktopOnly: true },
  { label: "Обновлять автоматически", sectionId: "app", isDesktopOnly: true },
  { label: ADD_ACCOUNT, sectionId: "profile" },
];

export interface RowHit {
  label: string;
  section: SettingsSection;
}

interface SearchPlace {
  isPhone: boolean;
  isDesktopApp: boolean;
}

/** Without a query these are all sections. */
export function searchSettings(
  query: string,
  translate: (text: string) => string,
  { isPhone, isDesktopApp }: SearchPlace,
) {
  const sought = query.trim();
  const shown = SETTINGS_SECTIONS.filter(({ isWideOnly }) => !isPhone || !isWideOnly);
  const isHit = (text: string) => matchesSearchText(translate(text), sought);
  return {
    sections: shown.filter(({ title }) => isHit(title)),
    rows: SEARCHED_ROWS.flatMap(({ label, sectionId, isDesktopOnly }): RowHit[] => {
      const section = shown.find(({ id }) => id === sectionId);
      const isHere = isDesktopApp || !isDesktopOnly;
      return sought && section && isHere && isHit(label) ? [{ label, section }] : [];
    }),
  };
}
