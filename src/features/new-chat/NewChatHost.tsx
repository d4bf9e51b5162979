import { useNewChatDialogStore } from "@/entities/chats/requestStores";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { useHasBeen } from "@/shared/lib/react/useHasBeen";

const NewChatDialog = lazyAfterStart(() => import("./NewChatDialog"));

/** Once in each window: the dialogs that menus anywhere ask for. */
export function NewChatHost() {
  const isChatNeeded = useHasBeen(useNewChatDialogStore(({ isOpen }) => isOpen));
  return isChatNeeded && <NewChatDialog />;
}
