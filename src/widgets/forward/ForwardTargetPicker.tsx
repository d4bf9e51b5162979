import { ChevronLeft, SearchX } from "lucide-react";
import { type ReactNode, type RefObject, useState } from "react";
import { useTeamStreamsQuery } from "@/entities/streams/chatLists";
import {
  type ForwardContainer,
  type ForwardTarget,
  forwardTargetKey,
  matchesForwardQuery,
} from "@/features/forward/forwardTargets";
import { useForwardChats } from "@/features/forward/useForwardChats";
import { useStreamChatChoices } from "@/features/forward/useStreamChatChoices";
import { UNTITLED_TITLE } from "@/shared/lib/format/names";
import { wasLastInputFinger } from "@/shared/lib/gestures/lastInput";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { EmptyState } from "@/shared/ui/EmptyState";
import { ChatPickerSearchField } from "@/shared/ui/pickers/ChatPickerSearchField";
import { ChatPickerSkeleton } from "@/shared/ui/pickers/ChatPickerSkeleton";
import { moveThroughRows } from "@/shared/ui/pickers/moveThroughRows";
import { Tabs, TabsList, TabsTrigger } from "@/shared/ui/Tabs";
import { ForwardContainerRow, ForwardTargetRow } from "./ForwardTargetRow";

interface ForwardTargetPickerProps {
  teamId: string;
  chosen: readonly ForwardTarget[];
  maxChosen: number;
  onToggle: (target: ForwardTarget) => void;
  searchRef: RefObject<HTMLInputElement | null>;
}

type TargetTab = "all" | "streams" | "chats";

/** Chats, and streams that open as folders of theirs. */
export function ForwardTargetPicker({
  teamId,
  chosen,
  maxChosen,
  onToggle,
  searchRef,
}: ForwardTargetPickerProps) {
  const { t } = useI18n();
  const [tab, setTab] = useState<TargetTab>("all");
  const [search, setSearch] = useState("");
  const [container, setContainer] = useState<ForwardContainer | null>(null);
  const goTo = (next: ForwardContainer | null) => {
    setContainer(next);
    setSearch("");
    // The row or button that was pressed is gone.
    if (!wasLastInputFinger()) searchRef.current?.focus();
  };
  const chosenKeys = new Set(chosen.map(forwardTargetKey));
  const drawTarget = (target: ForwardTarget) => {
    const key = forwardTargetKey(target);
    const isChosen = chosenKeys.has(key);
    return (
      <ForwardTargetRow
        key={key}
        target={target}
        checked={isChosen}
        disabled={!isChosen && chosen.length >= maxChosen}
        onToggle={() => onToggle(target)}
      />
    );
  };
  const [label, placeholder] = container
    ? [t("Поиск чатов"), t("Поиск чатов…")]
    : [t("Поиск команд и чатов"), t("Поиск команд и чатов…")];
  const list = { teamId, search, drawTarget };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys come from the fields and rows in it
    <div onKeyDown={moveThroughRows} className="flex min-h-0 flex-1 flex-col">
      <div className="flex shrink-0 flex-col gap-2 px-3 pt-3 pb-1">
        {container ? (
          <Button
            variant="ghost"
            aria-label={t("Назад к списку — {{title}}", { title: container.title })}
            className="min-w-0 justify-start px-1.5"
            onClick={() => goTo(null)}
          >
            <ChevronLeft aria-hidden />
            <bdi className="truncate">{container.title}</bdi>
          </Button>
        ) : (
          <Tabs value={tab} onValueChange={setTab}>
            <TabsList aria-label={t("Тип цели")} className="grid w-full grid-cols-3">
              <TabsTrigger value="all">{t("Все")}</TabsTrigger>
              <TabsTrigger value="streams">{t("Команды")}</TabsTrigger>
              <TabsTrigger value="chats">{t("Чаты")}</TabsTrigger>
            </TabsList>
          </Tabs>
        )}
        <ChatPickerSearchField
          inputRef={searchRef}
          value={search}
          onChange={setSearch}
          ariaLabel={label}
          placeholder={placeholder}
          showEnterHint={false}
        />
      </div>
      <div
        role="listbox"
        aria-label={t("Куда переслать")}
        aria-multiselectable
        tabIndex={-1}
        className="min-h-0 flex-1 overflow-y-auto px-2 pb-2 outline-none"
      >
        {container ? (
          <StreamTargets {...list} container={container} />
        ) : (
          <TopTargets {...list} tab={tab} onOpen={goTo} />
        )}
      </div>
    </div>
  );
}

interface TargetListProps {
  teamId: string;
  search: string;
  drawTarget: (target: ForwardTarget) => ReactNode;
}

function TopTargets({
  teamId,
  search,
  drawTarget,
  tab,
  onOpen,
}: TargetListProps & { tab: TargetTab; onOpen: (container: ForwardContainer) => void }) {
  const { t } = useI18n();
  const streams = useTeamStreamsQuery(teamId);
  const { chats, isLoading } = useForwardChats(teamId);
  const find = <Item extends { title: string }>(items: readonly Item[]) =>
    items.filter(({ title }) => matchesForwardQuery(title, search));
  const foundStreams = tab === "chats" ? [] : find(streams.data ?? []);
  const foundChats = tab === "streams" ? [] : find(chats);

  if (isLoading || streams.isLoading) return <ChatPickerSkeleton rows={5} />;
  if (foundStreams.length + foundChats.length === 0) return <NothingToChoose search={search} />;
  return (
    <>
      {foundStreams.length > 0 && (
        <Section title={t("Команды")} count={foundStreams.length}>
          {foundStreams.map(({ id, title }) => {
            const container = { kind: "stream", id, title } as const;
            return <ForwardContainerRow key={id} container={container} onOpen={() => onOpen(container)} />;
          })}
        </Section>
      )}
      {foundChats.length > 0 && (
        <Section title={t("Чаты")} count={foundChats.length}>
          {foundChats.map(drawTarget)}
        </Section>
      )}
    </>
  );
}

function StreamTargets({
  teamId,
  search,
  drawTarget,
  container,
}: TargetListProps & { container: ForwardContainer }) {
  const { t } = useI18n();
  const { chats, isLoading, isError } = useStreamChatChoices(teamId, container.id, search);
  if (isLoading) return <ChatPickerSkeleton rows={4} />;
  if (chats.length === 0) {
    const nothing = search.trim() ? t("Ничего не нашлось") : t("В команде нет чатов");
    const title = isError ? t("Не удалось загрузить — выберите команду ещё раз") : nothing;
    return <EmptyState compact icon={SearchX} title={title} />;
  }
  return chats.map(({ id, title, streamId }) =>
    drawTarget({
      kind: "stream-thread",
      threadId: id,
      streamId,
      sourceLabel: container.title,
      title: title || t(UNTITLED_TITLE),
    }),
  );
}

function NothingToChoose({ search }: { search: string }) {
  const { t } = useI18n();
  const isSearching = search.trim() !== "";
  return (
    <>
      <EmptyState
        compact
        icon={SearchX}
        title={isSearching ? t("Ничего не нашлось") : t("Некуда пересылать")}
        className={isSearching ? "pb-1" : undefined}
      />
      {isSearching && (
        <p className="text-center text-muted-foreground text-xs">
          {t("Проверьте раскладку или сократите запрос")}
        </p>
      )}
    </>
  );
}

function Section({ title, count, children }: { title: string; count: number; children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset holds fields, this groups options
    <div role="group" aria-label={title}>
      <p
        aria-hidden
        className="flex items-center gap-1.5 px-2 pt-2 pb-1 font-medium text-muted-foreground text-xs"
      >
        {title}
        <span className="text-faint-foreground">{count}</span>
      </p>
      {children}
    </div>
  );
}
