import { BUILD } from "@/shared/config/build";
import { GIF_API_ORIGIN } from "@/shared/config/deployment";
import { asList, asNumber, asRecord, asText, parseList } from "@/shared/lib/wire/fields";

export interface GifResult {
  id: string;
  url: string;
  previewUrl: string;
  /** Width by height, within what fits into a list. */
  aspectRatio: number;
  title: string;
}

export const GIF_PAGE = 30;

/** Without a query it is what others like now. */
export async function searchGifs(
  query: string,
  { offset = 0, signal }: { offset?: number; signal?: AbortSignal } = {},
): Promise<GifResult[]> {
  if (!BUILD.gifApiKey) return [];
  const wanted = query.trim();
  const parameters = new URLSearchParams({
    api_key: BUILD.gifApiKey,
    limit: String(GIF_PAGE),
    offset: String(offset),
    rating: "pg-13",
    lang: "ru",
    bundle: "messaging_non_clips",
    ...(wanted && { q: wanted }),
  });
  const url = `${GIF_API_ORIGIN}/v1/gifs/${wanted ? "search" : "trending"}?${parameters}`;
  const response = await fetch(url, { credentials: "omit", referrerPolicy: "no-referrer", signal });
  if (!response.ok) throw new Error(`Giphy HTTP ${response.status}`);
  return parseGifSearchAnswer(await response.json());
}

export const parseGifSearchAnswer = (answer: unknown): GifResult[] =>
  parseList(asList(asRecord(answer)?.data), parseGif);

function parseGif(value: unknown): GifResult | null {
  const wire = asRecord(value);
  const id = asText(wire?.id);
  const images = asRecord(wire?.images);
  const original = asRecord(images?.original);
  const url = httpsAddress(original);
  if (!wire || !id || !url) return null;
  const ratio = length(original?.width) / length(original?.height);
  return {
    id,
    url,
    previewUrl: httpsAddress(images?.fixed_width) ?? httpsAddress(images?.downsized) ?? url,
    aspectRatio: Math.min(2.5, Math.max(0.4, ratio)),
    title: asText(wire.title) ?? "",
  };
}

function httpsAddress(image: unknown): string | null {
  const url = asText(asRecord(image)?.url);
  return url?.startsWith("https://") ? url : null;
}

/** The service writes numbers as texts. */
function length(value: unknown): number {
  const pixels = asNumber(value) ?? Number(asText(value));
  return Number.isFinite(pixels) && pixels > 0 ? pixels : 1;
}
