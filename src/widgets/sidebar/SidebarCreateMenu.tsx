import { FolderPlus, MessagesSquare, Plus } from "lucide-react";
import { Suspense } from "react";
import { useFoldersAvailable } from "@/entities/folders/queries";
import { useOnboardingAnchorRef } from "@/entities/onboarding/anchors";
import { emitOnboardingEvent } from "@/entities/onboarding/store";
import { useFolderDialogRequests } from "@/features/folders/folderDialogRequests";
import { useNewChatDialogStore, useNewGroupChatDialogStore } from "@/features/new-chat/dialogStores";
import { getApiTarget } from "@/shared/config/apiBase";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { useMenuPlace } from "@/shared/ui/useMenuPlace";

const CreateOptionList = lazyAfterStart(() => import("./CreateOptionList"));

/** What can be made from the sidebar, in the order in which it is offered. */
function createOptions(teamId: string, hasFolders: boolean) {
  if (getApiTarget().kind !== "fixed") {
    return [
      {
        title: "Групповой чат",
        Icon: MessagesSquare,
        onSelect: () => useNewGroupChatDialogStore.getState().open(teamId),
      },
    ];
  }
  const chat = {
    title: "Чат",
    Icon: MessagesSquare,
    onSelect: () => {
      useNewChatDialogStore.getState().open();
      emitOnboardingEvent(teamId, "create_menu_chat");
    },
  };
  const folder = {
    title: "Создать папку",
    Icon: FolderPlus,
    onSelect: () => useFolderDialogRequests.getState().request({ teamId, mode: "create" }),
  };
  return hasFolders ? [chat, folder] : [chat];
}

export type CreateOption = ReturnType<typeof createOptions>[number];

export function SidebarCreateMenu({ teamId }: { teamId: string }) {
  const { t } = useI18n();
  const hasFolders = useFoldersAvailable(teamId);
  const { menu, openAt } = useMenuPlace();
  return (
    <>
      <TooltipIconButton
        ref={useOnboardingAnchorRef("create-button")}
        tooltip={t("Добавить")}
        aria-haspopup="menu"
        aria-expanded={menu?.isOpen ?? false}
        onClick={({ currentTarget }) => openAt(currentTarget)}
        className="size-9 rounded-full text-muted-foreground hover:text-foreground max-md:size-touch max-md:text-primary"
      >
        <Plus aria-hidden className="size-5" />
      </TooltipIconButton>
      {menu && (
        <Suspense>
          <CreateOptionList {...menu} options={createOptions(teamId, hasFolders)} />
        </Suspense>
      )}
    </>
  );
}
