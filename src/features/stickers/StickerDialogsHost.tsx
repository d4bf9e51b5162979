/*
 * Shows the sticker dialogs that the shared store asks for and loads their code separately from
 * the rest. Closing one clears its request in the store.
 */
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { closeStickerCatalog, closeStickerPack, useStickerDialogs } from "./dialogStore";

const StickerCatalogDialog = lazyAfterStart(() => import("./StickerCatalogDialog"));
const StickerPackDialog = lazyAfterStart(() => import("./StickerPackDialog"));

/** Once in each window. */
export function StickerDialogsHost() {
  const { request, catalogTab } = useStickerDialogs();
  // The key is the pack's id or short name, so another pack gets a fresh dialog without the state
  // of the last one.
  return (
    <>
      {catalogTab && <StickerCatalogDialog initialTab={catalogTab} onClose={closeStickerCatalog} />}
      {request && (
        <StickerPackDialog
          key={request.kind === "id" ? request.packId : request.shortName}
          request={request}
          onClose={closeStickerPack}
        />
      )}
    </>
  );
}
