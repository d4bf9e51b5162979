/*
 * Draws the catalogue and pack dialogs from the shared dialog store, each mounted only while its
 * part of the store is set. The pack dialog is keyed by id or short name, so asking for another
 * pack mounts a fresh dialog.
 */
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { closeStickerCatalog, closeStickerPack, useStickerPackDialogStore } from "./dialogStore";

const StickerCatalogDialog = lazyAfterStart(() => import("./StickerCatalogDialog"));
const StickerPackDialog = lazyAfterStart(() => import("./StickerPackDialog"));

/** Once in each window: the dialogs that the composer and messages ask for. */
export default function StickerHost() {
  const { request, catalogTab } = useStickerPackDialogStore();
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
