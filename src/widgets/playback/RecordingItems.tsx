import { ArrowDown, Captions, ListTree, LoaderCircle, Reply, Search } from "lucide-react";
import { memo, useEffect, useMemo, useRef, useState } from "react";
import { conversationKey } from "@/entities/conversations/key";
import { putIntoComposer } from "@/entities/drafts/putIntoComposer";
import { toMarkdownQuote } from "@/entities/messages/replyQuotes";
import { useThreadPermissions } from "@/features/conversation/threadData";
import type { CallRecording, RecordedPhrase, RecordingItem } from "@/features/playback/callRecording";
import {
  type CallRecordingSession,
  type PanelTarget,
  useCallRecordingPlayerStore,
} from "@/features/playback/callRecordingPlayerStore";
import { itemIndexAt, phraseAt, wordsOf, wordsSaid } from "@/features/playback/recordingLookups";
import { formatDurationClock } from "@/shared/lib/format/duration";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { matchesSearchText } from "@/shared/lib/text/matchesSearchText";
import { ParticipantPicture } from "@/shared/ui/avatar/ParticipantList";
import { Input } from "@/shared/ui/Input";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { mergeClassNames } from "@/shared/ui/mergeClassNames";
import { PanelSectionHeader } from "@/shared/ui/PanelSectionHeader";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { callEventText, speakerName } from "./callTexts";

interface RecordingItemsProps {
  recording: CallRecording;
  session: CallRecordingSession;
  isLoading: boolean;
  isError: boolean;
  onReplied?: () => void;
}

const VIEWS = {
  transcript: { title: "Расшифровка", icon: Captions, other: "timeline", otherTitle: "Показать ход звонка" },
  timeline: { title: "Ход звонка", icon: ListTree, other: "transcript", otherTitle: "Показать расшифровку" },
} as const;

/** What was said, or also all that happened; it moves along while the call plays. */
export function RecordingItems({ recording, session, isLoading, isError, onReplied }: RecordingItemsProps) {
  const { t } = useI18n();
  const { canSendMessages } = useThreadPermissions();
  const { openPanel, setFollow } = useCallRecordingPlayerStore.getState();
  const wanted = useCallRecordingPlayerStore(({ panelFocus }) => panelFocus?.target ?? "transcript");
  const follow = useCallRecordingPlayerStore((player) => player.follow);
  const [query, setQuery] = useState<string | null>(null);
  const { phrases, people } = recording;
  const target: PanelTarget = phrases.length > 0 || isLoading ? wanted : "timeline";
  const { title, icon, other, otherTitle } = VIEWS[target];
  const OtherIcon = VIEWS[other].icon;

  const items = useMemo(() => {
    const sought = query?.trim() ?? "";
    return recording.items.filter((item) =>
      item.kind === "phrase"
        ? matchesSearchText(item.phrase.text, sought)
        : target === "timeline" && sought === "",
    );
  }, [recording, target, query]);
  const current = useCallRecordingPlayerStore(({ t }) =>
    target === "transcript" ? phraseAt(recording, t)?.key : items[itemIndexAt(items, t)]?.key,
  );

  const list = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const row = follow && current !== undefined && list.current?.querySelector<HTMLElement>("[aria-current]");
    if (!row || !list.current) return;
    const top = row.offsetTop - list.current.clientHeight / 3;
    const isCalm = matchMedia("(prefers-reduced-motion: reduce)").matches;
    list.current.scrollTo({ top, behavior: isCalm ? "auto" : "smooth" });
  }, [follow, current]);
  const stopFollowing = () => setFollow(false);

  const reply = (phrase: RecordedPhrase) => {
    const heading = `${speakerName(people[phrase.person])}, ${formatDurationClock(phrase.start)}`;
    putIntoComposer(conversationKey(session.teamId, session.threadId), {
      text: toMarkdownQuote(`${heading}\n${phrase.text}`),
      mentions: [],
      replyToId: session.messageId,
      quote: null,
    });
    onReplied?.();
  };
  const replyToPhrase = useRef(reply);
  replyToPhrase.current = reply;
  const [onReply] = useState(() => (phrase: RecordedPhrase) => replyToPhrase.current(phrase));

  return (
    <section aria-label={t(title)} className="relative flex min-h-0 flex-1 flex-col border-t px-2 pt-3.5">
      <div className="px-2">
        <PanelSectionHeader
          icon={icon}
          title={t(title)}
          actions={
            phrases.length > 0 && (
              <>
                <TooltipIconButton
                  size="icon-xs"
                  tooltip={t(otherTitle)}
                  className="text-muted-foreground max-md:size-10"
                  onClick={() => openPanel(other)}
                >
                  <OtherIcon aria-hidden />
                </TooltipIconButton>
                <TooltipIconButton
                  size="icon-xs"
                  tooltip={t("Поиск")}
                  aria-expanded={query !== null}
                  className="text-muted-foreground max-md:size-10"
                  onClick={() => setQuery(query === null ? "" : null)}
                >
                  <Search aria-hidden />
                </TooltipIconButton>
              </>
            )
          }
        />
        {query !== null && (
          <Input
            autoFocus
            type="search"
            aria-label={t("Поиск в расшифровке")}
            placeholder={t("Поиск в расшифровке")}
            value={query}
            className="mb-2"
            onChange={({ target }) => setQuery(target.value)}
          />
        )}
      </div>
      {isLoading && (
        <LoaderCircle aria-hidden className="mx-auto my-6 size-5 animate-spin text-muted-foreground" />
      )}
      {isError && <LoadErrorState title={t("Не удалось загрузить расшифровку")} />}
      {query && items.length === 0 && (
        <p className="px-2 py-6 text-center text-muted-foreground text-ui">{t("Ничего не найдено")}</p>
      )}
      <div
        ref={list}
        className="relative min-h-0 flex-1 overflow-y-auto overscroll-contain pb-3"
        onWheel={stopFollowing}
        onTouchMove={stopFollowing}
      >
        {items.map((item, index) => (
          <ItemRow
            key={item.key}
            item={item}
            people={people}
            isFirstOfSpeaker={speakerOf(items[index - 1]) !== speakerOf(item)}
            isCurrent={item.key === current}
            onReply={canSendMessages ? onReply : undefined}
          />
        ))}
      </div>
      {!follow && current !== undefined && (
        <button
          type="button"
          className="absolute bottom-3 left-1/2 flex h-8 -translate-x-1/2 items-center gap-1.5 rounded-full bg-foreground px-3 font-medium text-background text-xs shadow-popover outline-none focus-visible:focus-ring"
          onClick={() => setFollow(true)}
        >
          <ArrowDown aria-hidden className="size-3.5" />
          {t("К текущему месту")}
        </button>
      )}
    </section>
  );
}

const speakerOf = (item: RecordingItem | undefined) => (item?.kind === "phrase" ? item.phrase.person : null);

interface ItemRowProps extends Pick<CallRecording, "people"> {
  item: RecordingItem;
  isFirstOfSpeaker: boolean;
  isCurrent: boolean;
  onReply?: (phrase: RecordedPhrase) => void;
}

const ItemRow = memo(function ItemRow({ item, people, isFirstOfSpeaker, isCurrent, onReply }: ItemRowProps) {
  const { t } = useI18n();
  const play = () => {
    const { recording, seek } = useCallRecordingPlayerStore.getState();
    seek(item.at, { play: recording?.hasMedia });
  };
  const row =
    "block w-full rounded-lg px-2 text-start text-ui outline-none hover:bg-accent focus-visible:focus-ring-inside";
  if (item.kind === "event") {
    const { event } = item;
    const party = "party" in event && event.party;
    return (
      <button
        type="button"
        aria-current={isCurrent || undefined}
        className={mergeClassNames(row, "py-1 text-muted-foreground text-xs", isCurrent && "bg-primary-soft")}
        onClick={play}
      >
        <span className="tabular-nums">{formatDurationClock(item.at)}</span>{" "}
        {party && <bdi className="font-medium text-foreground">{speakerName(party)} · </bdi>}
        {callEventText(event)}
      </button>
    );
  }
  const { phrase } = item;
  const person = people[phrase.person];
  const name = speakerName(person);
  return (
    <div className="group/row relative [contain-intrinsic-size:auto_36px] [content-visibility:auto]">
      <button
        type="button"
        aria-current={isCurrent || undefined}
        className={mergeClassNames(
          row,
          "py-1.5",
          onReply && "pr-9",
          isCurrent && "bg-primary-soft hover:bg-primary-soft",
        )}
        onClick={play}
      >
        {isFirstOfSpeaker && (
          <span className="mb-0.5 flex items-center gap-1.5">
            <ParticipantPicture
              participant={{ id: "", name, avatarUrl: person?.avatarUrl, isPhone: person?.kind === "phone" }}
              size="xs"
            />
            <bdi className="truncate font-semibold">{name}</bdi>
            <span className="text-muted-foreground text-tiny tabular-nums">
              {formatDurationClock(item.at)}
            </span>
          </span>
        )}
        {isCurrent ? <SpokenText phrase={phrase} /> : phrase.text}
      </button>
      {onReply && (
        <TooltipIconButton
          size="icon-xs"
          tooltip={t("Ответить")}
          className={mergeClassNames(
            "absolute top-1 right-1 text-muted-foreground",
            // A finger finds it on what it plays.
            !isCurrent && "row-action-of-mouse",
          )}
          onClick={() => onReply(phrase)}
        >
          <Reply aria-hidden />
        </TooltipIconButton>
      )}
    </div>
  );
});

/** The phrase's words darken as they are said. */
function SpokenText({ phrase }: { phrase: RecordedPhrase }) {
  const count = useCallRecordingPlayerStore(({ t }) => wordsSaid(phrase, t));
  const words = wordsOf(phrase.text);
  if (count < 0) return phrase.text;
  return (
    <>
      {words.slice(0, count).join(" ")}{" "}
      <span className="text-muted-foreground">{words.slice(count).join(" ")}</span>
    </>
  );
}
