import { chatPath, profilePath, streamChatPath, streamPath } from "@/shared/lib/routes/paths";

export type NoticeLink =
  { kind: "internal"; path: string } | { kind: "external"; url: string } | { kind: "unsupported" };

const UNSUPPORTED: NoticeLink = { kind: "unsupported" };

/** Where an action of a notice leads: out by https, or by "app:" to a page of this client. */
export function resolveNoticeLink(url: string): NoticeLink {
  if (!URL.canParse(url)) return UNSUPPORTED;
  const { protocol, href, hostname, pathname } = new URL(url);
  if (protocol === "https:") return { kind: "external", url: href };
  if (protocol !== "app:") return UNSUPPORTED;
  try {
    return resolveAppLinkPath([hostname, ...pathname.split("/")].map(decodeURIComponent).filter(Boolean));
  } catch {
    return UNSUPPORTED;
  }
}

function resolveAppLinkPath([place, id, part, partId]: string[]): NoticeLink {
  const open = (path: string): NoticeLink => ({ kind: "internal", path });
  switch (place) {
    case "chats":
      return id ? open(chatPath(null, id)) : UNSUPPORTED;
    case "streams":
      if (!id) return UNSUPPORTED;
      return open(part === "threads" && partId ? streamChatPath(null, id, partId) : streamPath(null, id));
    case "profile":
    case "settings":
      return open(profilePath());
    default:
      return UNSUPPORTED;
  }
}
