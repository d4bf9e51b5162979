import type { FolderItemRef } from "@/entities/folders/records";
import { createRequestStore } from "@/shared/lib/react/createRequestStore";

export type FolderDialogRequest = { teamId: string } & (
  | {
      mode: "create";
      /** Goes into the new folder. */
      withItem?: FolderItemRef;
    }
  | { mode: "rename" | "delete"; folderId: string; name: string }
);

/** Taken over by the folder strip of the same workspace. */
export const useFolderDialogRequests = createRequestStore<FolderDialogRequest>();
