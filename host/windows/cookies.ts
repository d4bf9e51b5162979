import type { Session } from "electron";

type Headers = Record<string, string[]>;

/** The application's own page is plain http, so every answer over https comes from another site. */
export function shouldRelaxCookies({ url, appOrigin }: { url: string; appOrigin: string }): boolean {
  if (!URL.canParse(url)) return false;
  const { protocol, origin } = new URL(url);
  return protocol === "https:" && origin !== appOrigin;
}

export function relaxCookie(line: string): string {
  const rest = line.replace(/;\s*samesite\s*=[^;]*/gi, "").trimEnd();
  const isSecure = /;\s*secure\s*(;|$)/i.test(rest);
  return `${rest}${isSecure ? "" : "; Secure"}; SameSite=None`;
}

export function relaxResponseCookies(headers: Headers | undefined): Headers | null {
  const [name, cookies] =
    Object.entries(headers ?? {}).find(([one]) => one.toLowerCase() === "set-cookie") ?? [];
  return name && cookies?.length ? { ...headers, [name]: cookies.map(relaxCookie) } : null;
}

/** In the application an installed app's frame stands in a foreign page, and its cookies would be dropped. */
export function relaxEmbeddedAppCookies(
  { webRequest }: Pick<Session, "webRequest">,
  appOrigin: string,
): void {
  webRequest.onHeadersReceived(({ url, responseHeaders }, answer) => {
    const relaxed = shouldRelaxCookies({ url, appOrigin }) ? relaxResponseCookies(responseHeaders) : null;
    answer(relaxed ? { responseHeaders: relaxed } : {});
  });
}
