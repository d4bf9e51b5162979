import { create } from "zustand";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import type { InstalledAppTile } from "./tiles";

/** "remove" is for everybody, "unshare" only for the viewer. */
interface AppDialogRequest {
  kind: "details" | "remove" | "unshare";
  tile: InstalledAppTile;
}

export const useAppDialogStore = create<{ request: AppDialogRequest | null }>()(() => ({ request: null }));

/** What a menu anywhere has asked to see or to confirm. */
export const useAppDialogRequest = () => useAppDialogStore(({ request }) => request);

export const openAppDialog = (kind: AppDialogRequest["kind"], tile: InstalledAppTile) =>
  useAppDialogStore.setState({ request: { kind, tile } });
export const closeAppDialog = () => useAppDialogStore.setState({ request: null });

registerResetStep(closeAppDialog);
