const LIMIT = ", maximum-scale=1";
/** The limit must last until the page has been drawn with it, or the browser takes the old size again. */
const LIMIT_MS = 1000;

/** Two fingers enlarge the whole page with what they touch. The returned function makes it as large as it was. */
export function enlargeForNow(): () => void {
  const meta = document.querySelector<HTMLMetaElement>("meta[name=viewport]");
  const isEnlarged = () => (window.visualViewport?.scale ?? 1) > 1;
  if (!meta || isEnlarged()) return () => {};
  const content = meta.content.replace(LIMIT, "");
  return () => {
    if (!isEnlarged()) return;
    // Browsers offer no other way. It must not stay: whoever sees badly enlarges the page itself.
    setViewport(meta, content + LIMIT);
    setTimeout(() => setViewport(meta, content), LIMIT_MS);
  };
}

/** Browsers heed it with the next layout, so there is one at once. */
function setViewport(meta: HTMLMetaElement, content: string): void {
  meta.content = content;
  const change = document.body.appendChild(document.createElement("span"));
  change.getBoundingClientRect();
  change.remove();
}
