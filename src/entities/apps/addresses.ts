import { translate } from "@/shared/lib/i18n/translate";
import { appQueryParamNames, splitAddress } from "@/shared/lib/routes/appScreens";
import { isSecurePageUrl } from "@/shared/lib/safeUrl";
import type { Installation } from "./records";

export const appDisplayName = ({ name }: { name?: string | null }) =>
  name?.trim() ? name : translate("Приложение");

/** Null while it has no address. */
export function installedAppUrl({ host }: Pick<Installation, "host">, path = ""): string | null {
  if (!host) return null;
  const local = `http://${host}`;
  return (isSecurePageUrl(local) ? local : `https://${host}`) + path;
}

/** What an app's frame opens. Only here are the viewer's token and role told: whatever else names them is dropped. */
export function withAppToken(
  address: string,
  token: string,
  view?: { locale: string; theme: "dark" | "light" },
): string {
  const own = Object.entries({ token, ...view });
  const taken = new Set(["token", "user_id", "user_role", ...own.map(([name]) => name)]);
  const { path, query, hash } = splitAddress(address);
  const rest = query
    .split("&")
    .filter((piece) => piece && !appQueryParamNames(piece).some((name) => taken.has(name)));
  const params = [...own.map(([name, value]) => `${name}=${encodeURIComponent(value)}`), ...rest];
  return `${path}?${params.join("&")}${hash && `#${hash}`}`;
}
