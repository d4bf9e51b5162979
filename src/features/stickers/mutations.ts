/*
 * Installs, removes and reorders the viewer's packs, showing the result in the cache before the
 * server answers. Each mutation first stops a running fetch of the list and keeps the list as it
 * was, then edits the cache and sends the request. On failure the kept list is put back and a
 * toast tells of it.
 */
import { type QueryClient, useMutation, useQueryClient } from "@tanstack/react-query";
import { stickerErrorCode, stickerErrorMessage } from "@/entities/messages/stickerTexts";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { isAbortError } from "@/shared/lib/async/abort";
import { OWN_ERROR_MUTATION } from "@/shared/lib/query/ownErrorMutation";
import { refetchSoon } from "@/shared/lib/query/refetchSoon";
import { appToast } from "@/shared/lib/toast";
import { installStickerPack, reorderStickerPacks, uninstallStickerPack } from "./api";
import { stickerCache } from "./cache";
import type { StickerPack } from "./records";

/** Returns how the viewer's packs were. An answer that is on its way would put the old ones back. */
async function takeMine(client: QueryClient): Promise<StickerPack[] | undefined> {
  await client.cancelQueries({ queryKey: stickerCache.keys.mine });
  return stickerCache.readMine(client);
}

/**
 * An aborted request passes silently, though the caller has already undone its edit.
 */
function report(error: unknown, text: string) {
  if (!isAbortError(error)) appToast.error(stickerErrorMessage(error, text));
}

/** Adds a pack to the viewer's own, or takes it away. Both show at once. */
function useInstallation(isInstalled: boolean) {
  const client = useQueryClient();
  const teamId = useActiveWorkspaceId() ?? "";
  return useMutation({
    ...OWN_ERROR_MUTATION,
    mutationFn: ({ id }: StickerPack) =>
      isInstalled ? installStickerPack(teamId, id) : uninstallStickerPack(teamId, id),
    // What this returns reaches onError as its third argument. The list has to be taken before the
    // edits, or the undo would restore the edited one.
    async onMutate(pack) {
      const mine = await takeMine(client);
      stickerCache.setPackInstalled(client, pack.id, isInstalled);
      if (isInstalled) stickerCache.addToMine(client, pack);
      else stickerCache.removeFromMine(client, pack.id);
      return mine;
    },
    // Undoes both halves of onMutate: the list from the copy, the marks elsewhere by setting the
    // opposite value. If the list hadn't loaded, the copy is undefined and setMine does nothing.
    onError(error, { id }, mine) {
      stickerCache.setMine(client, mine);
      stickerCache.setPackInstalled(client, id, !isInstalled);
      report(error, isInstalled ? "Не удалось добавить пак" : "Не удалось убрать пак");
    },
    // Runs after success and failure alike, so the server's own state replaces the guess,
    // including the place it gave the pack in the list.
    onSettled(_answer, _error, { id }) {
      refetchSoon(client, stickerCache.keys.mine);
      refetchSoon(client, stickerCache.keys.pack({ kind: "id", packId: id }));
    },
  });
}

/**
 * Two separate mutations, so each has its own pending state.
 */
export const useStickerPackMutations = () => ({
  install: useInstallation(true),
  uninstall: useInstallation(false),
});

/** Takes the ids of all installed packs in their new order. */
export function useReorderStickerPacks() {
  const client = useQueryClient();
  const teamId = useActiveWorkspaceId() ?? "";
  return useMutation({
    ...OWN_ERROR_MUTATION,
    mutationFn: (packIds: string[]) => reorderStickerPacks(teamId, packIds),
    // The rows take their new order here, before the request is sent, so a dropped row doesn't
    // jump back while waiting.
    async onMutate(packIds) {
      const mine = await takeMine(client);
      stickerCache.orderMine(client, packIds);
      return mine;
    },
    onError(error, _packIds, mine) {
      stickerCache.setMine(client, mine);
      report(error, "Не удалось сохранить порядок паков");
      // The server refused the ids themselves, so the restored list may be out of date as well and
      // is fetched anew. Other failures keep the restored list.
      if (stickerErrorCode(error) === "INVALID_STICKER_PACK_ORDER") {
        refetchSoon(client, stickerCache.keys.mine);
      }
    },
  });
}
