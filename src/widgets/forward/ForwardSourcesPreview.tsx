import type { MessageSnapshot } from "@/features/message-selection/store";
import { useI18n } from "@/shared/lib/i18n/useI18n";

const FORWARD_PREVIEW_COUNT = 2;

export function ForwardSourcesPreview({ sources }: { sources: readonly MessageSnapshot[] }) {
  const { t } = useI18n();
  const count = sources.length - FORWARD_PREVIEW_COUNT;
  return (
    <div className="mx-4 flex shrink-0 flex-col gap-1.5 border-primary border-s-[3px] ps-2.5 text-ui">
      {sources.slice(0, FORWARD_PREVIEW_COUNT).map((source) => (
        <p key={source.uuid} className="line-clamp-2 text-muted-foreground">
          <bdi className="font-medium text-foreground">{source.authorName}</bdi>{" "}
          {forwardPreviewText(source, t)}
        </p>
      ))}
      {count > 0 && (
        <p className="text-muted-foreground text-xs">{t("и ещё {{count}} сообщение", { count })}</p>
      )}
    </div>
  );
}

function forwardPreviewText({ textPreview, hasAttachments }: MessageSnapshot, t: (text: string) => string) {
  return textPreview || t(hasAttachments ? "Вложение" : "Без текста");
}
