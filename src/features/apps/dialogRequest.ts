import { create } from "zustand";
import { registerResetStep } from "@/shared/lib/session/resetSteps";
import type { InstalledAppTile } from "./tiles";

/** "remove" is for everybody, "unshare" only for the viewer. */
interface AppDialogRequest {
  kind: "details" | "remove" | "unshare";
  tile: InstalledAppTile;
}

const useRequest = create<{ request: AppDialogRequest | null }>()(() => ({ request: null }));

/** What a menu anywhere has asked to see or to confirm. */
export const useAppDialogRequest = () => useRequest(({ request }) => request);

export const openAppDialog = (kind: AppDialogRequest["kind"], tile: InstalledAppTile) =>
  useRequest.setState({ request: { kind, tile } });
export const closeAppDialog = () => useRequest.setState({ request: null });

registerResetStep(closeAppDialog);
