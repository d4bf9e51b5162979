import unicodeRanges from "@fontsource/noto-color-emoji/unicode.json";

// All parts but the flags, which are never replaced. Chromium draws nothing with the same parts as woff2.
const FILES = import.meta.glob<string>(
  "/node_modules/@fontsource/noto-color-emoji/files/noto-color-emoji-[1-9]*-400-normal.woff",
  { eager: true, exhaustive: true, query: "?url", import: "default" },
);

let isRegistered = false;

/**
 * The browser loads only those parts of the font whose emoji are on the page. The name is our own: under its
 * usual one the font would also draw the emoji that the system has.
 */
export function registerEmojiFont() {
  if (isRegistered) return;
  isRegistered = true;
  const ranges: Record<string, string> = unicodeRanges;
  for (const [path, url] of Object.entries(FILES)) {
    const part = /-(\d+)-400/.exec(path)?.[1];
    document.fonts.add(new FontFace("Emoji Pictures", `url(${url})`, { unicodeRange: ranges[`[${part}]`] }));
  }
}
