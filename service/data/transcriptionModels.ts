import { Refusal } from "../server/route.ts";
import type { TranscriptionChoice } from "./calls.ts";
import type { Json } from "./records.ts";

const DEFAULT: TranscriptionChoice = { provider: "OPENAI", model: "listen-large", languages: ["ru"] };

/** Who can write down what is said in calls. */
export const TRANSCRIPTION_MODELS = {
  default: DEFAULT,
  models: [
    {
      provider: "OPENAI",
      name: "listen-large",
      family: "listen",
      languages: ["ru", "en", "uz", "de", "fr"],
      multilingual: true,
    },
    {
      provider: "ELEVENLABS",
      name: "scribe",
      family: "scribe",
      languages: ["ru", "en", "es"],
      multilingual: true,
    },
    {
      provider: "GIGACHAT",
      name: "stenographer",
      family: "stenographer",
      languages: ["ru"],
      multilingual: false,
    },
    { provider: "YANDEX", name: "dictation", family: "dictation", languages: null, multilingual: false },
  ],
};

/** The model that a place has settled, else the usual one. */
export function transcriptionChoice(settled: Json | null): TranscriptionChoice {
  const { languages, model, provider } = settled ?? {};
  if (typeof provider !== "string" || typeof model !== "string") return DEFAULT;
  return { provider, model, languages: Array.isArray(languages) ? languages.map(String) : null };
}

/** What somebody wants to settle for a place; null: the usual model. */
export function checkTranscription(wanted: unknown): Json | null {
  if (typeof wanted !== "object" || wanted === null) return null;
  const { languages, model, provider }: Json = { ...wanted };
  const found = TRANSCRIPTION_MODELS.models.find(({ name }) => name === model);
  if (!found || found.provider !== provider) throw new Refusal(400, "TRANSCRIPTION_MODEL_NOT_FOUND");
  const known = found.languages;
  if (known && Array.isArray(languages) && languages.some((language) => !known.includes(language))) {
    throw new Refusal(400, "TRANSCRIPTION_LANGUAGE_NOT_SUPPORTED");
  }
  return { provider, model, languages: Array.isArray(languages) ? languages : null };
}
