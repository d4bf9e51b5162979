/*
 * Turns a section id into a one-line summary of its current setting. The dispatcher calls no
 * hooks; it mounts one small component per id, and that component subscribes to what its own line
 * needs, so a row for one section does not run the queries or device checks of another. The result
 * goes in as the subtitle of a navigation row, so each branch yields short text, a skeleton or
 * nothing.
 */
import { useUserBlocks } from "@/entities/users/queries";
import { useNotificationPermission } from "@/features/notifications/useNotificationPermission";
import { webBuildVersion } from "@/shared/config/webBuildVersion";
import { useDesktopUpdates } from "@/shared/lib/desktop/useDesktopUpdates";
import { useLanguageStore } from "@/shared/lib/i18n/language";
import { LANGUAGES } from "@/shared/lib/i18n/languages";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { usePreferredDevice } from "@/shared/lib/media-devices/preferredDevices";
import { useMediaAccess } from "@/shared/lib/media-devices/useMediaAccess";
import { getHotkeyPlatform } from "@/shared/lib/platform/operatingSystem";
import { useSoundPreference } from "@/shared/lib/sounds/soundPreferences";
import { useThemeStore } from "@/shared/lib/theme/themeStore";
import { SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import type { SettingsSectionId } from "@/widgets/settings-sections/SettingsSectionBody";
import { THEME_NAMES } from "@/widgets/settings-sections/ThemePicker";

/** How a section is set now. */
export function SectionStatusLine({ id }: { id: SettingsSectionId }) {
  if (id === "notifications") return <NotificationsStatus />;
  if (id === "appearance") return <AppearanceStatus />;
  if (id === "calls") return <CallsStatus />;
  if (id === "hotkeys") return <HotkeysStatus />;
  if (id === "blocked") return <BlockedStatus />;
  if (id === "app") return <AppStatus />;
  // Ids without a summary, such as "profile", end here. The caller passes an element as the row's
  // subtitle, so the row still lays itself out as one with a subtitle.
  return null;
}

function NotificationsStatus() {
  const { t } = useI18n();
  const permission = useNotificationPermission();
  const [hasSound] = useSoundPreference();
  // Sound is mentioned only once permission is granted, since the preference has no audible effect
  // on notifications that cannot appear.
  if (permission === "granted") return hasSound ? t("Включены · со звуком") : t("Включены · без звука");
  if (permission === "denied") return t("Заблокированы в браузере");
  // "default" is the browser's value for a permission that was not decided yet; whatever else
  // remains is shown as unavailable.
  return permission === "default" ? t("Не разрешены") : t("Недоступно в этом браузере");
}

function AppearanceStatus() {
  const { t } = useI18n();
  const mode = useThemeStore((state) => state.mode);
  const language = useLanguageStore((state) => state.language);
  return `${t(THEME_NAMES[mode])} · ${LANGUAGES[language].nativeLabel}`;
}

function CallsStatus() {
  const { t } = useI18n();
  const { ready, state, devices } = useMediaAccess("audioinput");
  const [preferred] = usePreferredDevice("audioinput");
  // Until the access check is ready, state and devices are not consulted, and the line just names
  // what the section covers.
  if (!ready) return t("Микрофон, камера, динамики");
  if (state === "denied") return t("Микрофон заблокирован");
  if (state === "unsupported") return t("Недоступно в этом браузере");
  if (state === "prompt") return t("Микрофон: нет доступа");
  // The stored choice may be a device that is unplugged now, so the first listed one stands in;
  // with an empty list this is undefined.
  const used = devices.find(({ deviceId }) => deviceId === preferred) ?? devices[0];
  // Browsers can report an empty label, hence || and not ??: an empty string must reach the
  // fallback too.
  return used?.label || t("Микрофон доступен");
}

function HotkeysStatus() {
  const { t } = useI18n();
  const mod = getHotkeyPlatform() === "mac" ? "⌘" : "Ctrl+";
  return t("{{mod}}K — поиск, {{mod}}, — настройки", { mod });
}

function AppStatus() {
  const { t } = useI18n();
  // Without an updater state all three fall back, percent to 0, and the function ends at the web
  // build version.
  const { status, version, percent = 0 } = useDesktopUpdates().state ?? {};
  if (version && (status === "ready" || status === "available")) {
    return t("Доступна версия {{version}}", { version });
  }
  if (version && status === "downloading") {
    return t("Загружаем {{version}} · {{percent}} %", { version, percent: Math.round(percent) });
  }
  return t("Версия {{version}}", { version: webBuildVersion });
}

function BlockedStatus() {
  const { t } = useI18n();
  const { blocks, isError } = useUserBlocks();
  // Blocks that are present win over an error, so a failed refetch does not hide a known count.
  // With no blocks, an error leaves the line empty and anything else shows the skeleton.
  if (!blocks) return isError ? null : <SkeletonLine size="xs" className="w-16" />;
  return blocks.length > 0 ? t("Заблокировано: {{count}}", { count: blocks.length }) : t("Никого");
}
