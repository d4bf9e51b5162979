import { useNewStreamChatDialogStore } from "@/features/new-thread/dialogStore";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { useHasBeen } from "@/shared/lib/react/useHasBeen";
import { useNewChatDialogStore, useNewGroupChatDialogStore } from "./dialogStores";

const NewChatDialog = lazyAfterStart(() => import("./NewChatDialog"));
const TeamGroupDialog = lazyAfterStart(() => import("./TeamGroupDialog"));
const NewThreadDialog = lazyAfterStart(() => import("@/features/new-thread/NewThreadDialog"));

/** Once in each window: the dialogs that menus anywhere ask for. */
export default function NewChatHost() {
  const isChatNeeded = useHasBeen(useNewChatDialogStore(({ isOpen }) => isOpen));
  const isGroupNeeded = useHasBeen(useNewGroupChatDialogStore(({ teamId }) => teamId !== null));
  const isThreadNeeded = useHasBeen(useNewStreamChatDialogStore(({ streamId }) => streamId !== null));
  return (
    <>
      {isChatNeeded && <NewChatDialog />}
      {isGroupNeeded && <TeamGroupDialog />}
      {isThreadNeeded && <NewThreadDialog />}
    </>
  );
}
