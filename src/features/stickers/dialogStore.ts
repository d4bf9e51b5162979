/*
 * Keeps which sticker dialogs are open in a store outside React, so plain functions can open and
 * close them from anywhere. Each function sets one field and setState merges it, so opening or
 * closing a pack leaves the catalogue beneath as it was.
 */
import { create } from "zustand";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import type { StickerPackRequest } from "./records";

export type StickerCatalogTab = "catalog" | "mine";

interface StickerDialogs {
  /** The pack that is shown. */
  request: StickerPackRequest | null;
  /**
   * Null means closed; otherwise the tab to start on.
   */
  catalogTab: StickerCatalogTab | null;
}

const CLOSED: StickerDialogs = { request: null, catalogTab: null };

/** Which of the sticker dialogs are open. A pack may lie over the catalogue. */
export const useStickerPackDialogStore = create<StickerDialogs>()(() => CLOSED);
// Both dialogs close when the session's reset steps run.
registerResetStep(() => useStickerPackDialogStore.setState(CLOSED));

export const openStickerPackById = (packId: string) =>
  useStickerPackDialogStore.setState({ request: { kind: "id", packId } });
export const openStickerPackByName = (shortName: string) =>
  useStickerPackDialogStore.setState({ request: { kind: "name", shortName } });
export const closeStickerPack = () => useStickerPackDialogStore.setState({ request: null });
export const openStickerCatalog = (catalogTab: StickerCatalogTab = "catalog") =>
  useStickerPackDialogStore.setState({ catalogTab });
export const closeStickerCatalog = () => useStickerPackDialogStore.setState({ catalogTab: null });
