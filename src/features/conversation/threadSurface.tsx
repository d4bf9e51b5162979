import { createContext, type ReactNode, useContext } from "react";
import type { WidthClasses } from "@/shared/lib/react/useElementWidthClasses";

/** Where a conversation is shown. */
export interface ThreadSurface {
  surface: "drawer" | "widget" | "chat" | "mobile";
  canHaveDocuments?: boolean;
  /** The details stand beside the messages as soon as their container has the room. */
  detailsInlineByContainer?: boolean;
}

export const MOBILE_SURFACE: ThreadSurface = { surface: "mobile" };
export const CHAT_SURFACE: ThreadSurface = { surface: "chat" };
/** Beside other things, which take a part of the window. */
export const PANE_SURFACE: ThreadSurface = { surface: "chat", detailsInlineByContainer: true };

export interface ChatLayoutSize extends WidthClasses {
  isChatSidebarInline: boolean;
}

const ThreadSurfaceContext = createContext<ThreadSurface>({ surface: "drawer" });
const ChatLayoutSizeContext = createContext<ChatLayoutSize>({
  isCompact: false,
  isMedium: false,
  isWide: true,
  isNarrow: false,
  isChatSidebarInline: true,
});

interface ProviderProps<T> {
  value: T;
  children: ReactNode;
}

export const ThreadSurfaceProvider = ({ value, children }: ProviderProps<ThreadSurface>) => (
  <ThreadSurfaceContext value={value}>{children}</ThreadSurfaceContext>
);
export const ChatLayoutSizeProvider = ({ value, children }: ProviderProps<ChatLayoutSize>) => (
  <ChatLayoutSizeContext value={value}>{children}</ChatLayoutSizeContext>
);

export const useThreadSurfaceContext = () => useContext(ThreadSurfaceContext);
export const useChatLayoutSize = () => useContext(ChatLayoutSizeContext);
