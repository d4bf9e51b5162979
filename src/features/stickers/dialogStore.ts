import { create } from "zustand";
import type { StickerPackRequest } from "./records";

export type StickerCatalogTab = "catalog" | "mine";

interface StickerDialogs {
  /** The pack that is shown. */
  request: StickerPackRequest | null;
  catalogTab: StickerCatalogTab | null;
}

/** Which of the sticker dialogs are open. A pack may lie over the catalogue. */
export const useStickerDialogs = create<StickerDialogs>()(() => ({ request: null, catalogTab: null }));

export const openStickerPackById = (packId: string) =>
  useStickerDialogs.setState({ request: { kind: "id", packId } });
export const openStickerPackByName = (shortName: string) =>
  useStickerDialogs.setState({ request: { kind: "name", shortName } });
export const closeStickerPack = () => useStickerDialogs.setState({ request: null });
export const openStickerCatalog = (catalogTab: StickerCatalogTab = "catalog") =>
  useStickerDialogs.setState({ catalogTab });
export const closeStickerCatalog = () => useStickerDialogs.setState({ catalogTab: null });
