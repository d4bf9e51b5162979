/** Letters can write `u\72l(…)` too. Their words keep their meaning. */
const unescapeLetters = (css: string) =>
  css.replace(/\\(?:0{0,4}([46][1-9a-f]|[57][\da])(?![\da-f])\s?|([g-z])|[\s\S])/gi, (whole, code, letter) =>
    code ? String.fromCharCode(Number.parseInt(code, 16)) : (letter ?? whole),
  );

const REMOTE_URL = /url\(\s*(?:["']\s*)?(?:https?:)?\/\/[^)]*\)?/gi;
const REMOTE_IMPORT = /@import\s*["']\s*(?:https?:)?\/\/[^"']*["']?[^;"']*;?/gi;
const SCHEMELESS_URL = /(url\(\s*(?:["']\s*)?)(?=\/\/)/gi;

/** The frame is as high as its letter, which must not be as high as its frame. */
const FRAME_HEIGHTS = /([\d.]{1,9})(?:[sld]?v(?:h|b|min|max)|cq(?:h|b|min|max))\b/gi;
const WINDOW_HEIGHT = 800;

/** What would change its height by itself, all the time. */
const KEYFRAMES = /@(?:-\w+-)?keyframes\b/gi;

/** `css`: of an attribute or a whole sheet. `remote`: how often it refers to other hosts. */
export function cleanStyles(written: string, showsPictures: boolean): { css: string; remote: number } {
  const css = unescapeLetters(written);
  const local = css
    .replace(REMOTE_IMPORT, "")
    .replace(REMOTE_URL, showsPictures ? "$&" : "none")
    .replace(SCHEMELESS_URL, "$1https:")
    .replace(FRAME_HEIGHTS, (_, height) => `${(Number.parseFloat(height) || 0) * (WINDOW_HEIGHT / 100)}px`)
    .replace(KEYFRAMES, "@never");
  const remote = [REMOTE_IMPORT, REMOTE_URL].flatMap((reference) => css.match(reference) ?? []);
  return { css: local, remote: remote.length };
}
