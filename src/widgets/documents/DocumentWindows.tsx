import { createPortal } from "react-dom";
import { useLocation } from "react-router";
import { useOpenDocumentsStore } from "@/entities/documents/openDocuments";
import { personalThreadKey } from "@/entities/personal-chats/threadKey";
import { parsePersonalChatRoute, parseStreamLocation, routeSegments } from "@/shared/lib/routes/parsers";
import { DocumentWindow } from "./DocumentWindow";

/** Wherever a chat or a stream is on the screen. */
function allowsDocumentWindows(path: string): boolean {
  const [section, chat] = routeSegments(path);
  const stream = parseStreamLocation(path);
  return stream ? !stream.settings : section === "chats" && chat !== undefined;
}

/** The open documents of the workspace, or of the personal chat that is on the screen. */
export default function DocumentWindows({ teamId }: { teamId: string | null }) {
  const { pathname } = useLocation();
  const openTabs = useOpenDocumentsStore((state) => state.openTabs);
  const personalChat = parsePersonalChatRoute(pathname);
  const tabs = openTabs.filter((tab) =>
    personalChat
      ? tab.threadId === personalThreadKey(personalChat)
      : tab.teamId === teamId && allowsDocumentWindows(pathname),
  );
  if (tabs.length === 0) return null;
  return createPortal(
    <div className="pointer-events-none fixed inset-0 isolate z-widget">
      {tabs.map((tab) => (
        <DocumentWindow key={tab.id} tab={tab} />
      ))}
    </div>,
    document.body,
  );
}
