import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import { closeStickerCatalog, closeStickerPack, useStickerPackDialogStore } from "./dialogStore";
import { useStickerPacksRealtime } from "./useStickerPacksRealtime";

const StickerCatalogDialog = lazyAfterStart(() => import("./StickerCatalogDialog"));
const StickerPackDialog = lazyAfterStart(() => import("./StickerPackDialog"));

/** Once in each window: the dialogs, and the news of the viewer's packs. */
export default function StickerHost({ teamId }: { teamId: string | null }) {
  useStickerPacksRealtime(teamId);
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
