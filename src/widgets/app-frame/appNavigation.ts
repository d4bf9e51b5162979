/*
 * Decides where an app may lead the user, and takes him there. readNavigationTarget turns an
 * untyped request into a path or a reason for refusal and changes nothing. followApp opens a path
 * and remembers it to drop a quick repeat; it doesn't check the path, so one that an app asks for
 * has to pass readNavigationTarget first.
 */
import { openFloatingChat } from "@/features/detached-windows/floatingChat";
import { requestPathOpen } from "@/shared/lib/routes/appNavigationStore";
import { legacyStreamPathRedirect } from "@/shared/lib/routes/legacyPaths";
import { readPageAddress } from "@/shared/lib/routes/pageAddress";
import { isRouteId, routeSegments } from "@/shared/lib/routes/parsers";
import { decodeRouteSegment, streamChatPath } from "@/shared/lib/routes/paths";
import { parseUrl } from "@/shared/lib/safeUrl";
import { asRecord, asText } from "@/shared/lib/wire/fields";
import { normalizeWireId } from "@/shared/lib/wire/wireId";

type Refusal =
  "bad_path" | "unsupported_target" | "thread_id_required" | "stream_id_required" | "team_unknown" | "bad_id";

interface AskingFrame {
  teamId: string | null;
  /** Whoever works elsewhere isn't led away. */
  isHidden: boolean;
}

const MAX_PATH_LENGTH = 2048;
const REPEAT_MS = 4000;

/** Where an app wants to lead the user. */
export function readNavigationTarget(
  value: unknown,
  { teamId, isHidden }: AskingFrame,
): { path: string } | { error: Refusal } {
  const target = asRecord(value);
  if (isHidden) return { error: "unsupported_target" };
  if (target?.kind === "path") {
    const path = readPath(target.path);
    return path ? { path } : { error: "bad_path" };
  }
  if (target?.kind !== "thread") return { error: "unsupported_target" };
  const threadId = readId(target.thread_id);
  const streamId = readId(target.stream_id);
  // The refusal names the first thing that is missing: thread, stream, then workspace. The form of
  // the ids is looked at last.
  if (!threadId) return { error: "thread_id_required" };
  if (!streamId) return { error: "stream_id_required" };
  if (!teamId) return { error: "team_unknown" };
  if (!isRouteId(threadId) || !isRouteId(streamId)) return { error: "bad_id" };
  return { path: streamChatPath(streamId, threadId) };
}

function readId(value: unknown): string | null {
  const id = normalizeWireId(value);
  // The text "null" counts as a missing id, so the app hears "required" and not "bad_id".
  return id === "null" ? null : id;
}

function readPath(value: unknown): string | null {
  const path = asText(value);
  if (!path?.startsWith("/") || path.startsWith("//") || path.length > MAX_PATH_LENGTH) return null;
  // Parsing settles backslashes and dots: "/\evil.example/" becomes another origin, and
  // "/chats/../teams/keys" becomes "/teams/keys" before it is judged.
  const url = parseUrl(path, location.origin);
  if (url?.origin !== location.origin) return null;
  const address = url.pathname + url.search + url.hash;
  // Checked again after parsing, because "/.//evil.example/" keeps this origin but comes out as
  // "//evil.example/", which names another host when opened.
  return address.startsWith("//") || joinsOnOpening(address) ? null : address;
}

/** Such a page needs no click: an app could sign people up. The sign-in leads on to any other. */
function joinsOnOpening(address: string): boolean {
  const { path } = readPageAddress(address);
  const [section = "", place] = routeSegments(path).map((part) => decodeRouteSegment(part).toLowerCase());
  return ["login", "invite", "call"].includes(section) || (section === "teams" && place === "keys");
}

/**
 * Shared by all callers of the module; the infinite past lets the first call through.
 */
let last = { place: "", at: Number.NEGATIVE_INFINITY };

/** Some apps ask twice for one click. */
export function followApp(path: string, teamId: string | null): void {
  // Used only to compare places; the path is opened as it came, with its query and hash.
  const pathname = path
    .replace(/[?#].*$/s, "")
    .replace(/\/+$/, "")
    .toLowerCase();
  const place = legacyStreamPathRedirect(pathname) ?? pathname;
  const at = Date.now();
  // A dropped repeat doesn't renew the time, so the span counts from the last path that was let
  // through.
  if (place === last.place && at - last.at < REPEAT_MS) return;
  last = { place, at };
  if (!openFloatingChat(path)) requestPathOpen(path, teamId);
}
