import { queryOptions, skipToken } from "@tanstack/react-query";
import { getBridgeDialogRelationNeighbours } from "./api";

export interface DialogPlace {
  teamId: string;
  bridgeId: string;
  /** Outside. */
  dialogId: string;
}

/** The relations of a dialog with somebody outside. */
export const dialogRelationsQuery = (place: DialogPlace | null) =>
  queryOptions({
    queryKey: ["bridge-dialog-relation-neighbours", place],
    queryFn: place
      ? ({ signal }) =>
          getBridgeDialogRelationNeighbours(place.teamId, place.bridgeId, place.dialogId, { signal })
      : skipToken,
  });
