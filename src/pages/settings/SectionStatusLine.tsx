import { useUserBlocks } from "@/entities/users/queries";
import { useLanguageStore } from "@/shared/lib/i18n/language";
import { LANGUAGES } from "@/shared/lib/i18n/languages";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useSoundPreference } from "@/shared/lib/sounds/soundPreferences";
import { useThemeStore } from "@/shared/lib/theme/themeStore";
import { SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import type { SettingsSectionId } from "@/widgets/settings-sections/SettingsSectionBody";
import { THEME_NAMES } from "@/widgets/settings-sections/ThemePicker";

/** How a section is set now. */
export function SectionStatusLine({ id }: { id: SettingsSectionId }) {
  if (id === "notifications") return <SoundStatus />;
  if (id === "appearance") return <AppearanceStatus />;
  if (id === "blocked") return <BlockedStatus />;
  return null;
}

function SoundStatus() {
  const { t } = useI18n();
  const [isOn] = useSoundPreference();
  return isOn ? t("Со звуком") : t("Без звука");
}

function AppearanceStatus() {
  const { t } = useI18n();
  const mode = useThemeStore((state) => state.mode);
  const language = useLanguageStore((state) => state.language);
  return `${t(THEME_NAMES[mode])} · ${LANGUAGES[language].nativeLabel}`;
}

function BlockedStatus() {
  const { t } = useI18n();
  const { blocks, isError } = useUserBlocks();
  if (!blocks) return isError ? null : <SkeletonLine size="xs" className="w-16" />;
  return blocks.length > 0 ? t("Заблокировано: {{count}}", { count: blocks.length }) : t("Никого");
}
