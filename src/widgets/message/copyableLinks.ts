/** A bracket that was opened before it isn't a part of it. */
const LINK = /https?:\/\/(?:\([^\s<>"'`()[\]]*\)|[^\s<>"'`()[\]])+/gi;
/** Looks behind, or it would try a long run of them from each of its signs. */
const END_MARKS = /(?<![.,;:!?»”“’…])[.,;:!?»”“’…]+$/;
const MAX_LINKS = 5;
const MAX_LABEL = 32;

/** The addresses in a text, each once. */
export function findCopyableLinks(text: string): string[] {
  if (!text.includes("://")) return [];
  const links = new Set<string>();
  for (const [match] of text.matchAll(LINK)) {
    links.add(match.replace(END_MARKS, ""));
    if (links.size === MAX_LINKS) break;
  }
  return [...links];
}

/** Enough of an address to tell it from others in a menu. */
export function shortLinkLabel(link: string): string {
  const label = URL.canParse(link) ? labelOf(new URL(link)) : link;
  return label.length > MAX_LABEL ? `${label.slice(0, MAX_LABEL - 1)}…` : label;
}

function labelOf({ hostname, pathname }: URL): string {
  const segments = pathname.split("/").filter(Boolean);
  const place = segments.length > 1 ? ["…", ...segments.slice(-1)] : segments;
  return [hostname.replace(/^www\./, ""), ...place].join("/");
}
