import { type ReactNode, useCallback, useState } from "react";
import type { MediaItem } from "@/entities/attachments/mediaItem";
import { lazyAfterStart } from "@/shared/lib/react/afterStart";
import type { MediaPreviewProps } from "./MediaPreview";

const MediaPreview = lazyAfterStart(() => import("./MediaPreview"));

/** One viewer for the files of many rows: it stays open when the row that opened it scrolls away. */
export function useMediaPreview(place: Pick<MediaPreviewProps, "teamId" | "threadId">): {
  openPreview: (media: MediaItem[], index: number) => void;
  preview: ReactNode;
} {
  const [opened, setOpened] = useState<{ media: MediaItem[]; index: number } | null>(null);
  const openPreview = useCallback((media: MediaItem[], index: number) => setOpened({ media, index }), []);
  return {
    openPreview,
    preview: opened && (
      <MediaPreview
        {...place}
        media={opened.media}
        initialIndex={opened.index}
        onClose={() => setOpened(null)}
      />
    ),
  };
}
