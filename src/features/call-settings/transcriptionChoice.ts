import type { TranscriptionSetting } from "@/entities/call-settings/records";
import type { TranscriptionCatalog, TranscriptionModel } from "./useTranscriptionModels";

type ModelName = Pick<TranscriptionModel, "provider" | "name">;

/** Of one model, among the options of a select. */
export const transcriptionModelKey = ({ provider, name }: ModelName): string =>
  JSON.stringify([provider, name]);

export const findTranscriptionModel = (
  catalog: TranscriptionCatalog | null,
  chosen: TranscriptionSetting | null,
): TranscriptionModel | undefined =>
  catalog?.models.find(({ provider, name }) => provider === chosen?.provider && name === chosen.model);

/** The models of each provider; a chosen one that is no longer offered stands among them. */
export function groupTranscriptionModels(
  catalog: TranscriptionCatalog | null,
  chosen: TranscriptionSetting | null,
): { provider: string; models: ModelName[] }[] {
  const models: ModelName[] = [...(catalog?.models ?? [])];
  if (chosen && !findTranscriptionModel(catalog, chosen)) {
    models.push({ provider: chosen.provider, name: chosen.model });
  }
  const providers = [...new Set(models.map(({ provider }) => provider))];
  return providers.map((provider) => ({
    provider,
    models: models.filter((model) => model.provider === provider),
  }));
}

/** Null when none is left: the model's own choice. */
export function toggleLanguage({ languages }: TranscriptionSetting, language: string): string[] | null {
  const others = languages?.filter((one) => one !== language) ?? [];
  const next = languages?.includes(language) ? others : [...others, language];
  return next.length > 0 ? next : null;
}
