/*
 * Renders a button with a popover in which a chat gets related to another place. The search path
 * goes from a list of streams to the chats of the chosen one; two more views hold a form for a new
 * chat and a form for a place outside. Views owns the current view, the chosen stream, the draft
 * and the busy flag, so these last while its child views come and go. Each way of adding ends in
 * the same finish function, which closes the popover once the promise resolves and leaves the view
 * as it was when it rejects.
 */
import { ArrowLeft, ChevronRight, Link2, MessageSquarePlus, Plus } from "lucide-react";
import { type ReactNode, useState } from "react";
import { useStreamChatChoices } from "@/features/forward/useStreamChatChoices";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { Command, CommandEmpty, CommandInput, CommandItem, CommandList } from "@/shared/ui/Command";
import { Popover, PopoverContent, PopoverTrigger } from "@/shared/ui/Popover";
import { filterByKeywords } from "@/shared/ui/pickers/filterByKeywords";
import { SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { SkeletonRegion } from "@/shared/ui/skeleton/SkeletonRegion";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { type NewChat, NewChatForm, type StreamOption } from "./NewChatForm";
import { OutsidePlaceForm, type OutsidePlaces } from "./OutsidePlaceForm";

interface RelationChoices {
  teamId: string;
  /**
   * Used twice: as the first step of the search, and as the options of the form for a new chat.
   */
  streams: readonly StreamOption[];
  /** The chat itself, and what it is related to. */
  isTaken: (threadId: string) => boolean;
  /** These three reject when nothing was done: the picker stays as it is. */
  onAdd: (threadId: string, streamId: string) => Promise<void>;
  /**
   * Left out, the footer has no button for a new chat, so the create view can't be reached.
   */
  onCreate?: (streamId: string, title: string) => Promise<void>;
  /**
   * Left out, the outside view is neither offered nor rendered. Without onCreate as well, the
   * whole footer goes, border included.
   */
  outside?: OutsidePlaces;
}

/** Relates a chat to one of a stream, to a new one, or to one outside of the workspace. */
export function AddRelationPicker(choices: RelationChoices) {
  const { t } = useI18n();
  // Controlled here and not left to the popover, because a finished change has to close it from
  // inside through onDone.
  const [isOpen, setOpen] = useState(false);
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger
        render={
          <TooltipIconButton
            size="icon-xs"
            tooltip={t("Добавить связь")}
            className="rounded-full text-muted-foreground max-md:size-touch"
          />
        }
      >
        <Plus aria-hidden className="size-4" />
      </PopoverTrigger>
      <PopoverContent
        align="end"
        sideOffset={6}
        aria-label={t("Добавить связь")}
        className="gap-0 overflow-hidden p-0"
      >
        <Views {...choices} onDone={() => setOpen(false)} />
      </PopoverContent>
    </Popover>
  );
}

/**
 * Takes onDone out of the props so that the rest can be spread into ChatList as they came.
 */
function Views({ onDone, ...choices }: RelationChoices & { onDone: () => void }) {
  const { t } = useI18n();
  const { streams, onAdd, onCreate, outside } = choices;
  // Search is also the fallback: it is rendered whenever neither of the two form branches applies.
  const [view, setView] = useState<"search" | "create" | "outside">("search");
  // Null means that the streams are listed, a value that the chats of this stream are. It is
  // independent of view, so leaving for a form and coming back lands in the same stream.
  const [stream, setStream] = useState<StreamOption | null>(null);
  // Held here and not in NewChatForm, which unmounts on the way back to the search and would lose
  // what was typed.
  const [draft, setDraft] = useState<NewChat>({ streamId: null, title: "" });
  const [isBusy, setBusy] = useState(false);
  // Takes a promise that is already running and blocks further submits while it is pending. The
  // order matters: onDone stands after the await, so a rejection skips it and goes to the catch,
  // which makes the view usable again. An undefined change, which the optional call of onCreate
  // allows for, is awaited without effect and counts as done.
  const finish = async (change: Promise<void> | undefined) => {
    setBusy(true);
    try {
      await change;
      onDone();
    } catch {
      // Whoever was asked for the change has told why.
      setBusy(false);
    }
  };
  // Changes the view alone; the chosen stream and the draft stay.
  const goBack = () => setView("search");

  if (view === "create") {
    return (
      <NewChatForm
        caption={t("Создать чат")}
        streams={streams}
        draft={draft}
        isBusy={isBusy}
        onDraft={setDraft}
        onBack={goBack}
        onSubmit={(streamId, title) => finish(onCreate?.(streamId, title))}
      />
    );
  }
  // The second check narrows the type for the spread below, and drops back to the search if
  // outside goes away while its form is open.
  if (view === "outside" && outside) {
    return (
      <OutsidePlaceForm
        {...outside}
        isBusy={isBusy}
        onBack={goBack}
        onSubmit={(groupId, itemId) => finish(outside.onAdd(groupId, itemId))}
      />
    );
  }
  // The key of the search is the stream: choosing one swaps StreamList for ChatList, and the back
  // arrow sets it to null again. The footer stands under both lists, so a new chat or an outside
  // place can be reached from either.
  return (
    <>
      {stream ? (
        <ChatList
          {...choices}
          stream={stream}
          isBusy={isBusy}
          onBack={() => setStream(null)}
          onChoose={(threadId) => finish(onAdd(threadId, stream.id))}
        />
      ) : (
        <StreamList streams={streams} onChoose={setStream} />
      )}
      {(onCreate || outside) && (
        <div className="border-t p-1.5">
          {onCreate && (
            <FooterButton icon={<MessageSquarePlus aria-hidden />} onClick={() => setView("create")}>
              {t("Создать новый чат")}
            </FooterButton>
          )}
          {outside && (
            <FooterButton icon={<Link2 aria-hidden />} onClick={() => setView("outside")}>
              {outside.kind === "bridge" ? t("Связать с диалогом моста") : t("Связать с каналом")}
            </FooterButton>
          )}
        </div>
      )}
    </>
  );
}

function FooterButton({
  icon,
  children,
  onClick,
}: {
  icon: ReactNode;
  children: string;
  onClick: () => void;
}) {
  return (
    <Button
      variant="ghost"
      className="w-full justify-start px-1.5 font-normal max-md:h-touch [&_svg]:text-muted-foreground"
      onClick={onClick}
    >
      {icon}
      {children}
    </Button>
  );
}

/** Of one height: what is typed must not move the field, nor the next list have less room than this one. */
const LIST_CLASSES = { around: "h-82", list: "min-h-0 flex-1" };

/**
 * First step of the search, filtered in the browser because all streams are already in the props.
 * Items are identified by id, so two streams with the same title stay separate, while the keywords
 * let one find a stream by its title or its id.
 */
function StreamList({
  streams,
  onChoose,
}: {
  streams: readonly StreamOption[];
  onChoose: (stream: StreamOption) => void;
}) {
  const { t } = useI18n();
  return (
    <Command key="streams" filter={filterByKeywords} className={LIST_CLASSES.around}>
      <CommandInput autoFocus placeholder={t("Найти команду...")} />
      <CommandList className={LIST_CLASSES.list}>
        <CommandEmpty>{t("Нет доступных команд")}</CommandEmpty>
        {streams.map((stream) => (
          <CommandItem
            key={stream.id}
            value={stream.id}
            keywords={[stream.title, stream.id]}
            className="max-md:min-h-touch"
            onSelect={() => onChoose(stream)}
          >
            <span className="min-w-0 flex-1 truncate">{stream.title}</span>
            <ChevronRight aria-hidden className="text-muted-foreground" />
          </CommandItem>
        ))}
      </CommandList>
    </Command>
  );
}

interface ChatListProps extends Pick<RelationChoices, "teamId" | "isTaken"> {
  stream: StreamOption;
  isBusy: boolean;
  onBack: () => void;
  /**
   * Gets the thread alone; Views adds the id of the stream before it calls onAdd.
   */
  onChoose: (threadId: string) => void;
}

function ChatList({ teamId, stream, isTaken, isBusy, onBack, onChoose }: ChatListProps) {
  const { t } = useI18n();
  const [search, setSearch] = useState("");
  // The typed text goes to the hook as it is, on each change. The hook decides which chats match,
  // which is why the list below has its own filter switched off: the value of an item is an id,
  // not the title one types.
  const { chats, isLoading, isError } = useStreamChatChoices(teamId, stream.id, search);
  // Related chats are dropped after loading, so the offer can be shorter than the answer. Of three
  // chats with two taken, one is listed; with all three taken the list counts as empty and shows
  // the text below.
  const offered = chats.filter(({ id }) => !isTaken(id));
  // An error and an empty result share one place in the list. The error text asks to choose the
  // stream again, which the back arrow above makes possible.
  const emptyText = isError ? t("Не удалось загрузить — выберите команду ещё раз") : t("Не найдено");
  // The skeleton appears only while loading with nothing to offer. If chats are still there during
  // a load, they stay on screen and aria-busy alone marks the state. While a change is pending the
  // items are disabled, so a second chat can't be chosen on top of the first.
  return (
    <Command key="chats" shouldFilter={false} className={LIST_CLASSES.around}>
      <div className="flex h-9 items-center gap-1 px-1.5 pt-1">
        <TooltipIconButton size="icon-sm" tooltip={t("К списку команд")} onClick={onBack}>
          <ArrowLeft aria-hidden />
        </TooltipIconButton>
        <span className="min-w-0 truncate font-medium text-sm">{stream.title}</span>
      </div>
      <CommandInput autoFocus value={search} placeholder={t("Найти чат...")} onValueChange={setSearch} />
      <CommandList aria-busy={isLoading} className={LIST_CLASSES.list}>
        {isLoading && offered.length === 0 ? (
          <SkeletonRegion label={t("Загрузка чатов…")} className="px-1.5">
            {["w-40", "w-28", "w-48", "w-32"].map((width) => (
              <SkeletonLine key={width} className={width} lineClassName="my-1.5" />
            ))}
          </SkeletonRegion>
        ) : (
          <CommandEmpty>{emptyText}</CommandEmpty>
        )}
        {offered.map(({ id, title }) => (
          <CommandItem
            key={id}
            value={id}
            disabled={isBusy}
            className="max-md:min-h-touch"
            onSelect={() => onChoose(id)}
          >
            <span className="truncate">{title || t("Без названия")}</span>
          </CommandItem>
        ))}
      </CommandList>
    </Command>
  );
}
