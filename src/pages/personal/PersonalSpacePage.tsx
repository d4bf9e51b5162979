/*
 * Lays out the personal space: a list or a section navigation on one side, a chat or the profile
 * on the other. The address alone decides what is open, so switching goes through navigation and
 * not through local state. Where the personal space isn't offered, the same addresses redirect to
 * their counterparts. On a wide layout both sides stand together with a resize handle between
 * them; on mobile the list and an open chat take turns.
 */
import { MessageSquare } from "lucide-react";
import { Navigate, useLocation, useNavigate } from "react-router";
import { PersonalThreadDataProvider } from "@/features/personal-conversation/PersonalThreadDataProvider";
import { useMobileSidebar } from "@/features/workspace-panes/MobileSidebarProvider";
import { offers } from "@/shared/config/contours";
import { useAppHotkey } from "@/shared/lib/hotkeys/useHotkey";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { useStableCallback } from "@/shared/lib/react/useStableCallback";
import { isPathInside, parsePersonalChatRoute } from "@/shared/lib/routes/parsers";
import { chatPath, homePath, mePath, meProfilePath, profilePath } from "@/shared/lib/routes/paths";
import { useReturnTo } from "@/shared/lib/routes/useBackNavigation";
import { EmptyState } from "@/shared/ui/EmptyState";
import { useSplitPane } from "@/shared/ui/panes/useSplitPane";
import { PersonalChatsPanel } from "@/widgets/personal-chat-list/PersonalChatsPanel";
import { PersonalMobileHeader } from "@/widgets/personal-header/PersonalMobileHeader";
import { PersonalSpaceHeader } from "@/widgets/personal-header/PersonalSpaceHeader";
import { ListResizeHandle } from "./ListResizeHandle";
import { clampListWidth, HANDLE_WIDTH, MIN_LIST_WIDTH } from "./listWidth";
import { PersonalChatPane } from "./PersonalChatPane";
import { ProfileSectionNav } from "./ProfileSectionNav";
import { PROFILE_SECTIONS } from "./profileSections";

/** What lies outside of all workspaces: the viewer's personal chats, and his profile. */
export default function PersonalSpacePage() {
  const { pathname, hash } = useLocation();
  const chatId = parsePersonalChatRoute(pathname);
  const isProfile = isPathInside(pathname, meProfilePath());
  if (offers("personalSpace")) return <PersonalSpace chatId={chatId} isProfile={isProfile} />;
  // Elsewhere these are chats of the workspace.
  const path = chatId ? chatPath(chatId) + hash : homePath();
  // The profile is checked first. Of the other addresses only that of a chat keeps its hash;
  // without a chat id the way leads home.
  return <Navigate replace to={isProfile ? profilePath() : path} />;
}

/**
 * At most one of the two is expected to be set. With neither, a wide layout shows the hint to
 * choose a chat, and mobile just the list.
 */
function PersonalSpace({ chatId, isProfile }: { chatId: string | null; isProfile: boolean }) {
  const { t } = useI18n();
  const navigate = useNavigate();
  const returnTo = useReturnTo();
  const isMobile = useIsMobileLayout();
  const { setOpen } = useMobileSidebar();
  // The clamp leaves room for the chat. In a layout of 1000 px the list may take up to 1000 - 8 -
  // 360 = 632, so the default of 320 stands. At 600 px only 232 would remain, and the minimum of
  // 280 wins.
  const pane = useSplitPane({
    bodyDragClass: "resize-dragging",
    storageKey: "ui.me.listWidthPx",
    defaultWidth: 320,
    minWidth: MIN_LIST_WIDTH,
    handleWidth: HANDLE_WIDTH,
    clamp: clampListWidth,
  });
  // Closing a chat leads back to the list, which on mobile isn't rendered while the chat is open.
  const showChats = useStableCallback(() => returnTo(mePath()));
  // Nothing is searched here, but the browser would lead the key to its address line.
  useAppHotkey("app.search", () => {}, { enabled: !isMobile, inComposer: true });

  // On mobile an open chat removes the aside, and the bare list removes the second column. The
  // profile keeps both, stacked: its navigation above, its sections below. The provider is keyed
  // by the chat id, so choosing another chat in the list mounts a fresh thread instead of reusing
  // the state of the last one.
  return (
    <div ref={pane.layoutRef} className="flex h-full max-md:flex-col">
      {!(isMobile && chatId) && (
        <aside
          aria-label={isProfile ? t("Разделы профиля") : t("Список личных чатов")}
          style={isMobile ? undefined : { width: pane.widthPx }}
          className={
            isProfile
              ? "flex shrink-0 flex-col md:bg-card"
              : "flex min-h-0 flex-col bg-card max-md:flex-1 md:shrink-0"
          }
        >
          {isMobile ? (
            <PersonalMobileHeader
              isOnProfile={isProfile}
              onOpenDrawer={() => setOpen(true)}
              onSwitch={() => void navigate(isProfile ? mePath() : meProfilePath())}
            />
          ) : (
            <PersonalSpaceHeader tab={isProfile ? "profile" : "chats"} />
          )}
          {isProfile ? <ProfileSectionNav /> : <PersonalChatsPanel openChatId={chatId} />}
        </aside>
      )}
      {!isMobile && <ListResizeHandle label={t("Изменить ширину списка чатов")} pane={pane} />}
      {(chatId || isProfile || !isMobile) && (
        <div className="flex min-h-0 min-w-0 flex-1 flex-col">
          {isProfile ? (
            <Profile />
          ) : chatId ? (
            <PersonalThreadDataProvider key={chatId} chatId={chatId}>
              <PersonalChatPane onClose={showChats} />
            </PersonalThreadDataProvider>
          ) : (
            <EmptyState
              icon={MessageSquare}
              title={t("Выберите чат")}
              description={t("Слева — список ваших личных переписок.")}
            />
          )}
        </div>
      )}
    </div>
  );
}

/**
 * The id on each wrapper is what the section navigation looks up to observe and scroll to. It has
 * to stay equal to the section's id in the list.
 */
function Profile() {
  return (
    <div className="min-h-0 flex-1 overflow-y-auto">
      <div className="mx-auto flex max-w-205 flex-col gap-8 px-3 pt-4 pb-16 md:px-6 md:pt-8">
        {PROFILE_SECTIONS.map(({ id, Content }) => (
          <div key={id} id={id} className="flex flex-col gap-8">
            <Content />
          </div>
        ))}
      </div>
    </div>
  );
}
