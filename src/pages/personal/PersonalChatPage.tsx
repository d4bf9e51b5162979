/*
 * Turns the current address into one of three results: the chat itself, a not-found placeholder,
 * or a redirect to the workspace's address of the same chat. The chat is drawn by an inner
 * component that gets no chat id; it reads the thread from the data provider mounted around it and
 * so can't stand outside of it. Closing leads to the home path, from the placeholder as well as
 * from the chat.
 */
import { Navigate, useLocation, useNavigate } from "react-router";
import { useViewerUuid } from "@/entities/users/viewerStore";
import { useThreadData } from "@/features/conversation/threadData";
import { CHAT_SURFACE, MOBILE_SURFACE, ThreadSurfaceProvider } from "@/features/conversation/threadSurface";
import { GlobalDmThreadDataProvider } from "@/features/personal-conversation/GlobalDmThreadDataProvider";
import { usePersonalTyping } from "@/features/personal-conversation/usePersonalTyping";
import { usesGlobalUsersDms } from "@/shared/config/contours";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { isAccessLostError } from "@/shared/lib/query/errorPolicy";
import { parsePersonalChatRoute } from "@/shared/lib/routes/parsers";
import { chatPath, homePath } from "@/shared/lib/routes/paths";
import { ChatNotFound } from "@/shared/ui/placeholders/ChatNotFound";
import { ChatHeader } from "@/widgets/chat-header/ChatHeader";
import { Thread } from "@/widgets/thread/Thread";

/** The personal chat that the address names. */
export default function PersonalChatPage() {
  const { pathname, hash } = useLocation();
  const navigate = useNavigate();
  const chatId = parsePersonalChatRoute(pathname);
  const onClose = () => void navigate(homePath());
  // Comes before the redirect and the provider, since both need an id.
  if (!chatId) return <ChatNotFound onBack={onClose} />;
  // Elsewhere these are chats of the workspace.
  if (!usesGlobalUsersDms()) return <Navigate replace to={chatPath(null, chatId) + hash} />;
  // The key remounts the provider and all below it when the address moves to another chat, so
  // component state of the previous chat isn't carried over.
  return (
    <GlobalDmThreadDataProvider key={chatId} chatId={chatId}>
      <PersonalChat onClose={onClose} />
    </GlobalDmThreadDataProvider>
  );
}

function PersonalChat({ onClose }: { onClose: () => void }) {
  const { details, error } = useThreadData(({ about }) => about);
  const { teamId, resource } = useThreadData(({ place }) => place);
  const currentUserId = useViewerUuid();
  const typing = usePersonalTyping();
  const isMobile = useIsMobileLayout();
  // Only lost access replaces the chat. With any other error the thread stays, and the header gets
  // whatever details there are.
  if (isAccessLostError(error)) return <ChatNotFound onBack={onClose} />;
  return (
    <ThreadSurfaceProvider value={isMobile ? MOBILE_SURFACE : CHAT_SURFACE}>
      <Thread.Root onClose={onClose} typing={typing}>
        <Thread.MainColumn>
          <ChatHeader
            {...{ teamId, resource, currentUserId, onClose }}
            chat={details}
            showBackButton={isMobile}
          />
          <Thread.MediaPlayerBar />
          <Thread.PinnedBanner />
          <Thread.Messages />
          <Thread.Composer />
        </Thread.MainColumn>
      </Thread.Root>
    </ThreadSurfaceProvider>
  );
}
