import { offers } from "@/shared/config/contours";

/** The column of conversations beside the page; as a card it brings its own room around it. */
export const workspaceGridClass = () =>
  offers("folders")
    ? "grid grid-rows-[100%] grid-cols-[calc(var(--workspace-column-width)+24px)_minmax(0,1fr)]"
    : "grid grid-rows-[100%] grid-cols-[var(--workspace-column-width)_minmax(0,1fr)] gap-x-3";
