import { extractErrorCode } from "@/shared/lib/http/errors";
import { failureText } from "@/shared/lib/http/failureText";
import { getIntlLocale, translate } from "@/shared/lib/i18n/translate";

const ERRORS: Record<string, string> = {
  TRANSCRIPTION_MODEL_NOT_FOUND: "Эта модель больше недоступна",
  TRANSCRIPTION_LANGUAGE_NOT_SUPPORTED: "Модель не поддерживает выбранные языки",
  SUBSCRIPTION_OPTION_REQUIRED: "Расшифровка не входит в подписку",
  SERVICE_UNAVAILABLE: "Не удалось загрузить модели — попробуйте позже",
};

export function transcriptionErrorText(error: unknown, otherwise: string): string {
  const text = ERRORS[extractErrorCode(error)?.toUpperCase() ?? ""];
  return text ? translate(text) : failureText(error, translate(otherwise));
}

const PROVIDERS: Record<string, string> = {
  OPENAI: "OpenAI",
  ELEVENLABS: "ElevenLabs",
  GIGACHAT: "GigaChat",
  QWEN: "Qwen",
};

export const transcriptionProviderLabel = (provider: string): string =>
  provider === "YANDEX" ? translate("Яндекс") : (PROVIDERS[provider] ?? provider);

/** In the language of the interface; the code itself when it has no name. */
export function languageDisplayName(code: string): string {
  try {
    const name =
      new Intl.DisplayNames(getIntlLocale(), { type: "language", fallback: "code" }).of(code) ?? code;
    return name === code ? code : name.charAt(0).toLocaleUpperCase(getIntlLocale()) + name.slice(1);
  } catch {
    return code;
  }
}
