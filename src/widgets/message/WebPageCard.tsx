import { useQuery, useQueryClient } from "@tanstack/react-query";
import { X } from "lucide-react";
import { useState } from "react";
import { useInRouterContext } from "react-router";
import { getMessageWebPageImageUrl } from "@/entities/attachments/api";
import { attachmentKeys } from "@/entities/attachments/cacheKeys";
import type { WebPagePreview } from "@/entities/messages/webPage";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { followInternalLink } from "@/widgets/message-text/followInternalLink";
import type { MessageRowProps } from "./messageRowProps";

interface WebPageCardProps {
  thread: MessageRowProps["thread"];
  messageId: string;
  webPage: WebPagePreview;
  onRemove?: () => void;
}

const URL_MARGIN_MS = 60_000;
const LANDSCAPE_RATIO = 1.3;
/** More than the lines of the card ever show; a page can say much more. */
const MAX_TEXT = 500;

/** The page that a message links to. */
export default function WebPageCard({ thread, messageId, webPage, onRemove }: WebPageCardProps) {
  const { t } = useI18n();
  const client = useQueryClient();
  // The window of a call has no other pages.
  const isInRouter = useInRouterContext();
  const { url, siteName, title, description, image } = webPage;
  const { url: pictureUrl, isLoading } = usePictureUrl(thread, messageId, Boolean(image));
  const isLandscape = image !== null && image.width >= LANDSCAPE_RATIO * image.height;
  const [brokenUrl, setBrokenUrl] = useState<string>();
  // The picture's place is kept while the address is on its way, or the row would grow under the reader.
  const picture = image && (isLoading || (pictureUrl && pictureUrl !== brokenUrl)) && (
    <span
      className={mergeClassNames(
        "shrink-0 overflow-hidden rounded-sm bg-accent-strong",
        isLandscape ? "aspect-[1.91] w-[420px] max-w-full" : "size-16",
      )}
    >
      {pictureUrl && (
        <img
          src={pictureUrl}
          alt=""
          loading="lazy"
          decoding="async"
          referrerPolicy="no-referrer"
          className="size-full object-cover"
          onError={() => setBrokenUrl(pictureUrl)}
        />
      )}
    </span>
  );
  return (
    <div data-testid="message-web-page" className="group/row relative mt-1.5 w-full max-w-[420px]">
      <a
        href={url}
        target="_blank"
        rel="noopener noreferrer"
        onClick={(event) => isInRouter && followInternalLink(event, url, client)}
        className={mergeClassNames(
          "flex gap-3 overflow-hidden rounded-md border-primary border-l-[3px] bg-(--inset) py-2 pr-2 pl-2.5 outline-none transition-colors duration-hover hover:bg-(--inset-hover) focus-visible:focus-ring",
          isLandscape && "flex-col gap-2",
        )}
      >
        <span className="min-w-0 flex-1">
          {siteName && <span className="block truncate font-medium text-primary text-xs">{siteName}</span>}
          {title && (
            <span className="wrap-anywhere line-clamp-2 font-semibold text-ui">
              {title.slice(0, MAX_TEXT)}
            </span>
          )}
          {description && (
            <span className="wrap-anywhere line-clamp-3 text-bubble-meta text-xs">
              {description.slice(0, MAX_TEXT)}
            </span>
          )}
          {!siteName && !title && !description && <span className="block truncate text-ui">{url}</span>}
        </span>
        {picture}
      </a>
      {onRemove && (
        <button
          type="button"
          aria-label={t("Убрать превью ссылки")}
          title={t("Убрать превью ссылки")}
          className="absolute -top-2 -right-2 flex size-6 items-center justify-center rounded-full border border-border bg-popover row-action-of-mouse text-muted-foreground shadow-xs outline-none transition-opacity duration-hover hover:text-foreground focus-visible:focus-ring"
          onClick={onRemove}
        >
          <X aria-hidden className="size-3.5" />
        </button>
      )}
    </div>
  );
}

/** The service lends an address for a while; a card without its picture is still a card. */
function usePictureUrl(
  { teamId, id, resource, streamId }: MessageRowProps["thread"],
  messageId: string,
  hasPicture: boolean,
): { url: string | undefined; isLoading: boolean } {
  const { data, isLoading } = useQuery({
    queryKey: attachmentKeys.webPageImageUrl({ teamId: teamId ?? "none", threadId: id }, messageId),
    queryFn: ({ signal }) =>
      getMessageWebPageImageUrl(teamId ?? "", id, messageId, { resource, streamId, signal }),
    enabled: hasPicture && Boolean(teamId),
    staleTime: ({ state }) =>
      state.data ? Math.max(0, state.data.expiresAt - URL_MARGIN_MS - state.dataUpdatedAt) : 0,
    retry: false,
    // Else the row would make room for the picture and give it up again each time it scrolls by.
    retryOnMount: false,
  });
  return { url: data?.url, isLoading };
}
