import { create } from "zustand";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import type { StickerPackRequest } from "./records";

export type StickerCatalogTab = "catalog" | "mine";

interface StickerDialogs {
  /** The pack that is shown. */
  request: StickerPackRequest | null;
  catalogTab: StickerCatalogTab | null;
}

const CLOSED: StickerDialogs = { request: null, catalogTab: null };

/** Which of the sticker dialogs are open. A pack may lie over the catalogue. */
export const useStickerDialogs = create<StickerDialogs>()(() => CLOSED);
registerResetStep(() => useStickerDialogs.setState(CLOSED));

export const openStickerPackById = (packId: string) =>
  useStickerDialogs.setState({ request: { kind: "id", packId } });
export const openStickerPackByName = (shortName: string) =>
  useStickerDialogs.setState({ request: { kind: "name", shortName } });
export const closeStickerPack = () => useStickerDialogs.setState({ request: null });
export const openStickerCatalog = (catalogTab: StickerCatalogTab = "catalog") =>
  useStickerDialogs.setState({ catalogTab });
export const closeStickerCatalog = () => useStickerDialogs.setState({ catalogTab: null });
