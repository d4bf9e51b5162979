import { isHttpUrl } from "@/shared/lib/safeUrl";
import { asNonBlankText, asNumber } from "@/shared/lib/wire/fields";
import { kind, type Parsed, record } from "@/shared/lib/wire/record";

const words = kind(asNonBlankText);
const length = kind((value) => ((asNumber(value) ?? 0) > 0 ? asNumber(value) : null));
const parseImage = record({ width: length("width"), height: length("height") });

/** The preview of a page that a message links to. Its image is fetched by the message's id. */
export type WebPagePreview = Parsed<typeof parseWebPagePreview>;
export const parseWebPagePreview = record({
  url: kind((value) => {
    const sent = asNonBlankText(value);
    return sent && isHttpUrl(sent) ? sent : null;
  })("url"),
  siteName: words("site_name").orNull,
  title: words("title").orNull,
  description: words("description").orNull,
  image: kind(parseImage)("image").orNull,
});
