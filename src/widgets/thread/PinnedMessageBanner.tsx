import { List, Pin, PinOff } from "lucide-react";
import type { MentionNameResolver } from "@/entities/messages/plainText";
import type { PinnedMessage } from "@/entities/threads/pinnedMessages";
import { ignoreSecondPress } from "@/shared/lib/gestures/ignoreSecondPress";
import { goOnWriting } from "@/shared/lib/hotkeys/goOnWriting";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { pinnedMessagePreviewText } from "@/widgets/timeline/pinnedMessages";

interface PinnedMessageBannerProps {
  pins: readonly PinnedMessage[];
  activeIndex: number;
  onTapBanner: (messageId: string) => void;
  onUnpin?: (messageId: string) => void;
  onOpenList: () => void;
  mentionLookup?: MentionNameResolver;
}

const MAX_MARKS = 6;

/** One pinned message at a time. */
export default function PinnedMessageBanner({
  pins,
  activeIndex,
  onTapBanner,
  onUnpin,
  onOpenList,
  mentionLookup,
}: PinnedMessageBannerProps) {
  const { t } = useI18n();
  const total = pins.length;
  const index = Math.min(Math.max(activeIndex, 0), total - 1);
  const pin = pins[index];
  if (!pin) return null;
  const id = String(pin.id);
  const counter = { index: index + 1, total };
  return (
    <div className="flex h-11 shrink-0 items-center gap-1 border-b pr-3 pl-1 in-[[data-chat-background]]:bg-chat-chip">
      <button
        type="button"
        aria-label={t("Закреплённое сообщение {{index}} из {{total}}, перейти и показать следующее", counter)}
        onClick={() => onTapBanner(id)}
        className="flex min-w-0 flex-1 items-center gap-2.5 rounded-lg px-2 py-1 text-left outline-none hover:bg-accent focus-visible:focus-ring"
      >
        <PlaceMarks index={index} total={total} />
        <span className="min-w-0 text-xs">
          <span className="flex items-center gap-1 font-medium text-primary">
            <Pin aria-hidden className="size-3 shrink-0 fill-current" />
            <bdi className="truncate">{pin.author.name}</bdi>
            {total > 1 && (
              <span className="shrink-0 font-normal text-muted-foreground">
                · {counter.index}/{total}
              </span>
            )}
          </span>
          <bdi className="block w-fit max-w-full truncate">
            {pinnedMessagePreviewText(pin, mentionLookup)}
          </bdi>
        </span>
      </button>
      <TooltipIconButton
        tooltip={t("Показать все закреплённые")}
        onClick={onOpenList}
        className="rounded-full text-muted-foreground max-md:size-touch"
      >
        <List aria-hidden />
      </TooltipIconButton>
      {onUnpin && (
        <TooltipIconButton
          tooltip={t("Открепить сообщение")}
          onClick={(event) => {
            ignoreSecondPress(event);
            if (total === 1) goOnWriting();
            onUnpin(id);
          }}
          className="rounded-full text-muted-foreground max-md:size-touch"
        >
          <PinOff aria-hidden />
        </TooltipIconButton>
      )}
    </div>
  );
}

/** Where the shown pin stands among the others; of many pins the nearest. */
function PlaceMarks({ index, total }: { index: number; total: number }) {
  const count = Math.min(total, MAX_MARKS);
  const active = total > MAX_MARKS ? Math.round((index / (total - 1)) * (MAX_MARKS - 1)) : index;
  return (
    <span aria-hidden className="flex h-7 w-[3px] shrink-0 flex-col gap-0.5">
      {Array.from({ length: count }, (_, place) => (
        <span
          // biome-ignore lint/suspicious/noArrayIndexKey: marks have no identity but their place
          key={place}
          className={mergeClassNames("flex-1 rounded-full", place === active ? "bg-(--primary)" : "bg-input")}
        />
      ))}
    </span>
  );
}
