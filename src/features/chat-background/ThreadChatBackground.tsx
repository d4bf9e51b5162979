import { useLayoutEffect } from "react";
import { ChatBackgroundView } from "./ChatBackgroundView";
import { useChatBackground } from "./settingsStore";

interface ThreadChatBackgroundProps {
  threadId: string;
  /** What lies over a background looks different. */
  onChange(hasBackground: boolean): void;
}

/** Behind everything else in its parent, if the viewer has chosen anything for this chat. */
export default function ThreadChatBackground({ threadId, onChange }: ThreadChatBackgroundProps) {
  const { settings } = useChatBackground(threadId);
  const hasBackground = settings.kind.type !== "theme";
  useLayoutEffect(() => {
    onChange(hasBackground);
    return () => onChange(false);
  }, [hasBackground, onChange]);
  return hasBackground && <ChatBackgroundView settings={settings} className="-z-10" />;
}
