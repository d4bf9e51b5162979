import { LINK_SCHEMES } from "@/shared/ui/markdown/renderMarkdown";

const ALLOWED = new RegExp(`^(?:[#/?]|qlo-doc:|(?:${LINK_SCHEMES.join("|")}):)`, "i");

/** The address as it may stand in a link or an image; empty for all that could run or open something else. */
export function messageUrlTransform(url: string | null | undefined): string {
  return url && (ALLOWED.test(url) || !url.includes(":")) ? url : "";
}
