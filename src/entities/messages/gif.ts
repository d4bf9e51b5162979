import { GIF_HOSTS } from "@/shared/config/deployment";
import { cachedByText } from "./cachedByText";

interface GifMessage {
  gifUrl: string;
  /** The text without the link. */
  restText: string;
}

const GIF_PLACEHOLDER = "🖼️ GIF";

/** A message with a link to a GIF shows the picture in its place. */
export function parseGifMessage(text: string): GifMessage | null {
  return /https:\/\//i.test(text) ? readGif(text) : null;
}

export function gifPreviewText(text: string): string {
  const gif = parseGifMessage(text);
  return gif ? gif.restText || GIF_PLACEHOLDER : text;
}

const readGif = cachedByText(300, (text): GifMessage | null => {
  if (text.includes("```") || text.includes("~~~")) return null;
  for (const word of text.matchAll(/\S+/g)) {
    const gifUrl = readGifUrl(word[0]);
    if (!gifUrl) continue;
    const before = text.slice(0, word.index);
    const after = text.slice(word.index + word[0].length);
    const rest = before + (/[ \t]$/.test(before) ? after.replace(/^[ \t]+/, "") : after);
    return { gifUrl, restText: rest.replace(/\n{3,}/g, "\n\n").trim() };
  }
  return null;
});

function readGifUrl(word: string): string | null {
  if (!/^https:\/\//i.test(word) || !URL.canParse(word)) return null;
  const url = new URL(word);
  const isOnGifHost = GIF_HOSTS.some((host) => url.hostname === host || url.hostname.endsWith(`.${host}`));
  return isOnGifHost || url.pathname.toLowerCase().endsWith(".gif") ? url.href : null;
}
