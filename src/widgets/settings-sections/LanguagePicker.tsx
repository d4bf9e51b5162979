/*
 * Offers the selectable interface languages and switches to the chosen one in two steps. The
 * language store changes first; after it succeeds, the same choice is sent to the user's profile
 * on the service. The first step reports failure to the user, the second one to telemetry.
 */
import { updateUserLocaleSettings } from "@/entities/users/api";
import { telemetry } from "@/shared/lib/diagnostics/telemetry";
import { useLanguageStore } from "@/shared/lib/i18n/language";
import { LANGUAGES, type LanguageCode, SELECTABLE_LANGUAGES } from "@/shared/lib/i18n/languages";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { appToast } from "@/shared/lib/toast";
import { SegmentedChoice } from "@/shared/ui/settings/SegmentedChoice";

export function LanguagePicker() {
  const { t } = useI18n();
  const { language, isSwitching, setLanguage } = useLanguageStore();

  const choose = async (code: LanguageCode) => {
    try {
      await setLanguage(code);
    } catch {
      // A failed switch ends here, so the profile never gets a language the interface didn't take.
      appToast.error(t("Не удалось переключить язык"));
      return;
    }
    await syncLanguagePreference(code);
  };

  return (
    <SegmentedChoice
      label={t("Язык интерфейса")}
      options={SELECTABLE_LANGUAGES.map((code) => ({
        value: code,
        text: LANGUAGES[code].nativeLabel,
        lang: code,
      }))}
      value={language}
      disabled={isSwitching}
      onChange={(code) => void choose(code)}
    />
  );
}

const PROFILE_LANGUAGES = new Map<LanguageCode, string>([
  ["ru", "RUS"],
  ["uz", "UZB"],
  ["en", "ENG"],
]);

/** The service writes to the user in this language too. */
async function syncLanguagePreference(code: LanguageCode): Promise<void> {
  const language = PROFILE_LANGUAGES.get(code);
  // A code without an entry in the map is skipped: "ru" is sent as "RUS", an unlisted one sends
  // nothing.
  if (!language) return;
  try {
    await updateUserLocaleSettings({ language });
  } catch (error) {
    telemetry.addBreadcrumb({
      category: "profile",
      level: "warning",
      message: "syncLanguagePreference: язык профиля не сохранён",
      data: { language, error: error instanceof Error ? error.message : String(error) },
    });
  }
}
