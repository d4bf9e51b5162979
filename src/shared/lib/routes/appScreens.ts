/** A page inside an installed app. The parts are encoded and carry no leading "?" or "#". */
export interface AppScreen {
  path: string;
  query: string;
  hash: string;
}

/** Where an app begins. */
export const DEFAULT_APP_SCREEN: AppScreen = { path: "/", query: "", hash: "" };

const MAX_LENGTH = 2048;
const MAX_ENCODING_DEPTH = 3;
/** Parameters of the address with which the client starts an app: no link may set them. */
const RESERVED_PARAMS = new Set(["token", "user_id", "user_role"]);

const INSTALLED_APP_PATH = /^\/apps\/installed\/([\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12})(\/.*)?$/is;

/** Null for what an app must not open: other hosts, parent folders, the service's own paths. */
export function sanitizeAppScreen(value: unknown): AppScreen | null {
  if (typeof value !== "string") return null;
  const { path, query, hash } = splitAddress(value);
  return isSafeScreenPath(path) ? encodeScreen(path, query, hash) : null;
}

export interface InstalledAppLocation {
  installationId: string;
  screen: AppScreen;
}

export function parseInstalledAppPath(address: string): InstalledAppLocation | null {
  const { path, query, hash } = splitAddress(address);
  const [, installationId, rest = "/"] = INSTALLED_APP_PATH.exec(path) ?? [];
  if (!installationId) return null;
  const screen = encodeScreen(isSafeScreenPath(rest) ? rest : "/", query, hash);
  return { installationId: installationId.toLowerCase(), screen };
}

export function installedAppScreenPath(installationId: string, screen = DEFAULT_APP_SCREEN): string {
  const home = `/apps/installed/${installationId}`;
  return screen.path === "/" ? home + screenTail(screen) : joinAppScreen(home, screen);
}

/** The screen's address under the app's own origin, or under any other base. */
export function joinAppScreen(base: string, screen: AppScreen): string {
  return base.replace(/\/+$/, "") + screen.path + screenTail(screen);
}

/**
 * The names that one piece of a query sets, as the more lenient servers read them: "a=1;b=2" sets two,
 * "a[]=1" sets "a".
 */
export function appQueryParamNames(piece: string): string[] {
  return piece
    .split(";")
    .flatMap((part) => decodeQueryName(part.replace(/=.*$/s, "")).split(";"))
    .map((name) =>
      name
        .replace(/[\s\p{Cc}]/gu, "")
        .replace(/\[.*$/s, "")
        .toLowerCase(),
    );
}

export function splitAddress(address: string) {
  const [, path = "", query = "", hash = ""] = /^([^?#]*)(?:\?([^#]*))?(?:#(.*))?$/s.exec(address) ?? [];
  return { path, query, hash };
}

function screenTail({ query, hash }: AppScreen): string {
  return (query && `?${query}`) + (hash && `#${hash}`);
}

function isSafeScreenPath(path: string): boolean {
  if (!path.startsWith("/") || path.length > MAX_LENGTH || leavesPath(path)) return false;
  if (/%(?:[01][\da-f]|7f)/i.test(path)) return false;
  const decoded = decodeAscii(path);
  if (decoded === null || leavesPath(decoded)) return false;
  const segments = decoded.slice(1).split("/");
  if (segments.includes(".") || segments.includes("..") || segments[0]?.startsWith("__")) return false;
  return !/^\/api\/v1(?:\/|$)/i.test(decoded);
}

function leavesPath(path: string): boolean {
  return /\\|\/\/|\p{Cc}/u.test(path);
}

/** Servers may decode an address more than once. Null when it was encoded deeper than any of them would. */
function decodeAscii(path: string): string | null {
  let decoded = path;
  for (let depth = 0; depth <= MAX_ENCODING_DEPTH; depth++) {
    const next = decoded.replace(/%([0-7][\da-f])/gi, (_, code) =>
      String.fromCharCode(Number.parseInt(code, 16)),
    );
    if (next === decoded) return decoded;
    decoded = next;
  }
  return null;
}

function decodeQueryName(name: string): string {
  const spaced = name.replaceAll("+", " ");
  try {
    return decodeURIComponent(spaced);
  } catch {
    return spaced;
  }
}

function encodeScreen(path: string, query: string, hash: string): AppScreen {
  const allowed = query
    .split("&")
    .filter((piece) => piece && !appQueryParamNames(piece).some((name) => RESERVED_PARAMS.has(name)));
  return { path: encodePart(path), query: encodeShort(allowed.join("&")), hash: encodeShort(hash) };
}

function encodeShort(text: string): string {
  const encoded = encodePart(text);
  return encoded.length > MAX_LENGTH ? "" : encoded;
}

/** Encodes what an address cannot carry and leaves escapes that are there already. */
function encodePart(text: string): string {
  return text.replace(/%(?![\dA-Fa-f]{2})|[^%\w\-.~!$&'+,;=:/?@]/gu, (sign) =>
    Array.from(
      new TextEncoder().encode(sign),
      (byte) => `%${byte.toString(16).toUpperCase().padStart(2, "0")}`,
    ).join(""),
  );
}
