import { useQuery } from "@tanstack/react-query";
import { offers } from "@/shared/config/contours";
import { ApiError } from "@/shared/lib/http/ApiError";
import { requestTeamData } from "@/shared/lib/session/requestTeam";
import { asText } from "@/shared/lib/wire/fields";
import { flag, kind, listOf, type Parsed, record, text } from "@/shared/lib/wire/record";

const KIND = "call-transcription-models";

export type TranscriptionModel = Parsed<typeof parseModel>;
const parseModel = record({
  provider: text("provider"),
  name: text("name"),
  /** Null: the model finds the language out itself. */
  languages: listOf(asText)("languages").orNull,
  /** Takes several languages at once. */
  isMultilingual: flag("multilingual").or(false),
});

const parseDefault = record({ model: text("model").or("") });

export type TranscriptionCatalog = Parsed<typeof parseTranscriptionCatalog>;
export const parseTranscriptionCatalog = record({
  usual: kind(parseDefault)("default").or({ model: "" }),
  models: listOf(parseModel)("models").or([]),
});

type Answer = { is: "available"; catalog: TranscriptionCatalog } | { is: "down" } | { is: "unsupported" };

async function fetchTranscriptionModels(teamId: string, signal: AbortSignal): Promise<Answer> {
  try {
    const data = await requestTeamData(teamId, "/calls/transcription/models", { signal });
    const catalog = parseTranscriptionCatalog(data ?? {});
    return catalog ? { is: "available", catalog } : { is: "down" };
  } catch (error) {
    const status = error instanceof ApiError ? error.status : null;
    if (status === 503) return { is: "down" };
    if (status === 404) return { is: "unsupported" };
    throw error;
  }
}

/** Who can write down what is said in calls. Where nobody can, calls have no settings and no administration. */
export function useTranscriptionModels(teamId: string | null | undefined) {
  const isEnabled = Boolean(teamId) && offers("transcription");
  const { data, isPending } = useQuery({
    queryKey: [KIND, teamId],
    queryFn: ({ signal }) => fetchTranscriptionModels(teamId ?? "", signal),
    enabled: isEnabled,
    refetchOnWindowFocus: false,
    retry: 1,
  });
  return {
    /** Also when only the list of models can't be had. */
    isAvailable: data?.is === "available" || data?.is === "down",
    catalog: data?.is === "available" ? data.catalog : null,
    isCatalogUnavailable: data?.is === "down",
    isPending: isEnabled && isPending,
  };
}
