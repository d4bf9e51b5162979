import { isHttpUrl } from "@/shared/lib/safeUrl";
import { asNonBlankText, asNumber, asRecord } from "@/shared/lib/wire/fields";

/** The preview of a page that a message links to. Its image is fetched by the message's id. */
export interface WebPagePreview {
  url: string;
  siteName: string | null;
  title: string | null;
  description: string | null;
  image: { width: number; height: number } | null;
}

/** Absent stays absent, so that a merge can tell "not sent" from "no usable preview". */
export function parseWebPagePreview(value: undefined): undefined;
export function parseWebPagePreview(value: unknown): WebPagePreview | null | undefined;
export function parseWebPagePreview(value: unknown): WebPagePreview | null | undefined {
  if (value === undefined) return undefined;
  const wire = asRecord(value);
  const url = asNonBlankText(wire?.url);
  if (!wire || !url || !isHttpUrl(url)) return null;
  const image = asRecord(wire.image);
  const width = asNumber(image?.width) ?? 0;
  const height = asNumber(image?.height) ?? 0;
  return {
    url,
    siteName: asNonBlankText(wire.site_name),
    title: asNonBlankText(wire.title),
    description: asNonBlankText(wire.description),
    image: width > 0 && height > 0 ? { width, height } : null,
  };
}
