import { useThreadSurfaceStore } from "@/features/conversation/surfaceStore";
import { useThreadData } from "@/features/conversation/threadData";
import { useThreadSurfaceContext } from "@/features/conversation/threadSurface";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { drawnAfterStart } from "@/shared/lib/react/afterStart";
import { CHAT_HEADER_ROUND_BUTTON_CLASS } from "@/shared/ui/chatStyles";
import { SearchInChat } from "@/widgets/search-panel/SearchInChat";

const ChatActionsMenu = drawnAfterStart(
  () => import("./ChatActionsMenu"),
  () => <span className="size-9" />,
);

/** The search in the conversation, and its menu while the details, which hold it too, aren't shown. */
export function ThreadHeaderActions() {
  const { t } = useI18n();
  const { id, resource, name } = useThreadData(({ about }) => about);
  const isMobile = useThreadSurfaceContext().surface === "mobile";
  const areDetailsShown = useDetailsSidebarShown();
  return (
    <>
      {id !== "0" && (
        <SearchInChat threadId={String(id)} kind={resource === "chat" ? "chat" : "thread"} title={name} />
      )}
      {!isMobile && !areDetailsShown && (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset holds fields
        <div role="group" aria-label={t("Действия чата")} className="flex empty:hidden">
          <ChatActionsMenu triggerClassName={CHAT_HEADER_ROUND_BUTTON_CLASS} />
        </div>
      )}
    </>
  );
}

function useDetailsSidebarShown(): boolean {
  const { surface } = useThreadSurfaceContext();
  return useThreadSurfaceStore(
    ({ sidebarOpen, detailsPinned }) =>
      surface !== "mobile" && (sidebarOpen || (surface === "chat" && detailsPinned)),
  );
}
