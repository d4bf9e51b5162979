/** Only for outside links, which open in a window of their own. */
export function isHttpUrl(text: string): boolean {
  const url = parseUrl(text);
  return url?.protocol === "http:" || url?.protocol === "https:";
}

/** What may take money or a token: an encrypted page, or one of this machine for a client that runs here too. */
export function isSecurePageUrl(text: string): boolean {
  const url = parseUrl(text);
  if (url?.protocol !== "http:") return url?.protocol === "https:";
  return (
    location.protocol === "http:" && /^(?:(?:[\w-]+\.)*localhost|127(?:\.\d+){3}|\[::1\])$/.test(url.hostname)
  );
}

/** What an image, an avatar or a player may load: addresses that cannot carry a script. */
export function isSafeMediaUrl(text: string): boolean {
  // Browsers read "\\host" as another host, which no service writes so.
  if (/^\s*\\/.test(text)) return false;
  const base = typeof location === "undefined" ? "http://127.0.0.1/" : location.href;
  const protocol = parseUrl(text, base)?.protocol;
  return protocol === "http:" || protocol === "https:" || protocol === "blob:";
}

export function safeMediaUrl(value: unknown): string | null {
  return typeof value === "string" && value && isSafeMediaUrl(value) ? value : null;
}

/** For a field of a record: undefined when no address was sent, null also for one that may not be shown. */
export function mediaUrlIfSent(value: unknown): string | null | undefined {
  return value === null || typeof value === "string" ? safeMediaUrl(value) : undefined;
}

/** A path of this site. Anything that a browser could read as another host is refused. */
export function isSafeRedirectPath(path: string): boolean {
  if (!path.startsWith("/")) return false;
  try {
    return !leavesSite(path) && !leavesSite(decodeURIComponent(path));
  } catch {
    return false;
  }
}

/** Stricter than a redirect path: also what comes from a notification or another window. */
export function isAppPath(path: unknown): path is string {
  if (typeof path !== "string" || path.length < 2 || path.length > 2048) return false;
  if (!path.startsWith("/") || path.startsWith("//") || path.includes("\\")) return false;
  // biome-ignore lint/suspicious/noControlCharactersInRegex: browsers drop them, so "/\t/host" would lead away
  return !/[\u0000-\u001f\u007f]/.test(path);
}

function leavesSite(path: string): boolean {
  // Browsers drop tabs and line breaks from addresses before they read them.
  const read = path.replace(/[\t\n\r]/g, "");
  return read.startsWith("//") || read.startsWith("/\\");
}

export function parseUrl(text: string, base?: string): URL | null {
  try {
    return new URL(text, base);
  } catch {
    return null;
  }
}
