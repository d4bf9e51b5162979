import { useQueryClient } from "@tanstack/react-query";
import { BookUser, Bot, type LucideIcon, UserPlus, UsersRound } from "lucide-react";
import { type FormEvent, type KeyboardEvent, type ReactNode, useState } from "react";
import type { PhoneBookEntry } from "@/entities/contacts/phoneBook";
import { useActiveWorkspaceId } from "@/entities/teams/store";
import { PresenceAvatar } from "@/features/user-card/PresenceAvatar";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsHandheld } from "@/shared/lib/platform/useIsHandheld";
import { AppAvatar } from "@/shared/ui/avatar/AppAvatar";
import { Avatar } from "@/shared/ui/avatar/Avatar";
import { Button } from "@/shared/ui/Button";
import { Input } from "@/shared/ui/Input";
import { ChatPickerEmptyState } from "@/shared/ui/pickers/ChatPickerEmptyState";
import { ChatPickerRow } from "@/shared/ui/pickers/ChatPickerRow";
import { ChatPickerSearchField } from "@/shared/ui/pickers/ChatPickerSearchField";
import { ChatPickerSectionHeader } from "@/shared/ui/pickers/ChatPickerSectionHeader";
import { ChatPickerSkeleton } from "@/shared/ui/pickers/ChatPickerSkeleton";
import { createGroupChat, MAX_GROUP_TITLE } from "./createGroupChat";
import { NewChatRow } from "./NewChatRow";
import { openKnownChat, openPersonalChat } from "./openPersonalChat";
import { PickedChip } from "./PickedChip";
import { phoneBookHint, phoneBookName } from "./phoneBookSearch";
import { pickOnEnter } from "./pickOnEnter";
import { useInviteByPhone } from "./useInviteByPhone";
import { type Candidate, keyOfPick, useNewChatChoice } from "./useNewChatChoice";
import { useSteadyRows } from "./useSteadyRows";

/** A click writes to one, ticks make a group. */
export function NewChatPanel({ onDone }: { onDone: () => void }) {
  const { t } = useI18n();
  const client = useQueryClient();
  const teamId = useActiveWorkspaceId();
  const isHandheld = useIsHandheld();
  const [text, setText] = useState("");
  const [picked, setPicked] = useState<readonly Candidate[]>([]);
  const [typedTitle, setTitle] = useState("");
  const [isBusy, setIsBusy] = useState(false);
  const { invite, pendingPhone, invitedPhones } = useInviteByPhone();
  const choice = useNewChatChoice(teamId, text, invitedPhones);
  const list = useSteadyRows(text);

  const title = typedTitle.trim();
  const isSelecting = picked.length > 0;
  const onlyOne = picked.length === 1 && !title ? picked[0] : undefined;
  const needsTitle = isSelecting && !onlyOne && !choice.hasOptionalTitles && !title;

  /** Closes the dialog unless there is something to mend in it. */
  const run = async (action: () => Promise<boolean>) => {
    if (isBusy) return;
    setIsBusy(true);
    const isDone = await action();
    setIsBusy(false);
    if (isDone) onDone();
  };
  const createGroup = async (picks: readonly Candidate[]) => {
    const idsOf = (kind: Candidate["kind"]) => picks.filter((pick) => pick.kind === kind).map(({ id }) => id);
    const group = { title, userIds: idsOf("user"), botIds: idsOf("bot") };
    return teamId !== null && createGroupChat(client, teamId, group);
  };
  const open = async (pick: Candidate) => {
    if (pick.kind === "bot") {
      return (teamId !== null && openKnownChat(client, teamId, pick.id)) || createGroup([pick]);
    }
    await openPersonalChat(client, pick.id);
    return true;
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (onlyOne) void run(() => open(onlyOne));
    else if (isSelecting && !needsTitle) void run(() => createGroup(picked));
  };

  const isPicked = (pick: Candidate) => picked.some((other) => keyOfPick(other) === keyOfPick(pick));
  const toggle = (pick: Candidate) => {
    // Who was searched for is found.
    if (!isPicked(pick)) setText("");
    setPicked((picks) => {
      const others = picks.filter((other) => keyOfPick(other) !== keyOfPick(pick));
      return others.length < picks.length ? others : [...picks, pick];
    });
  };
  const pickFound = (event: KeyboardEvent<HTMLInputElement>) => {
    const contacts = choice.withAccount.flatMap((entry) => toCandidate(entry) ?? []);
    const found = [...choice.people, ...choice.bots, ...contacts].filter((pick) => !choice.isBlocked(pick));
    pickOnEnter(event, found, isPicked, (pick) => (isPicked(pick) ? setText("") : toggle(pick)));
  };
  const rowOf = (pick: Candidate, avatar: ReactNode, hint?: string, key = keyOfPick(pick)) => (
    <NewChatRow
      key={key}
      name={pick.name}
      hint={hint}
      avatar={avatar}
      isTicked={isPicked(pick)}
      isSelecting={isSelecting}
      hasChat={choice.hasChat(pick)}
      isBlocked={choice.isBlocked(pick)}
      onOpen={() => void run(() => open(pick))}
      onToggle={() => toggle(pick)}
    />
  );

  return (
    <form onSubmit={submit} onKeyDown={moveThroughRows} className="flex min-h-0 flex-1 flex-col">
      <div className="flex shrink-0 flex-col gap-2 px-4 pt-3 pb-2">
        <ChatPickerSearchField
          // A phone would cover half of the list with its keyboard.
          inputRef={isHandheld ? undefined : focusField}
          value={text}
          onChange={setText}
          onKeyDown={pickFound}
          placeholder={t("Имя, номер телефона")}
          ariaLabel={t("Поиск собеседника")}
          showEnterHint={false}
        />
        {isSelecting && (
          <>
            <div className="flex max-h-24 flex-wrap gap-1.5 overflow-y-auto">
              {picked.map((pick) => (
                <PickedChip
                  key={keyOfPick(pick)}
                  name={pick.name}
                  avatar={<PickAvatar pick={pick} isSmall />}
                  onRemove={() => toggle(pick)}
                />
              ))}
            </div>
            <Input
              value={typedTitle}
              maxLength={MAX_GROUP_TITLE}
              aria-label={t("Название чата")}
              placeholder={choice.hasOptionalTitles ? t("Название — необязательно") : t("Название чата")}
              onChange={({ target }) => setTitle(target.value)}
            />
          </>
        )}
      </div>
      <div ref={list} className="min-h-0 flex-1 overflow-y-auto px-2 pb-2">
        {choice.isEmpty &&
          (choice.isLoading ? <ChatPickerSkeleton /> : <ChatPickerEmptyState query={choice.query} />)}
        <Section icon={UsersRound} title={t("Участники")} count={choice.people.length}>
          {choice.people.map((person) =>
            rowOf(
              person,
              <PresenceAvatar userId={person.id} name={person.name} avatarUrl={person.avatarUrl} />,
            ),
          )}
        </Section>
        <Section icon={Bot} title={t("Приложения")} count={choice.bots.length}>
          {choice.bots.map((bot) => rowOf(bot, <PickAvatar pick={bot} />, t("Бот")))}
        </Section>
        <Section icon={BookUser} title={t("Из телефонной книги")} count={choice.withAccount.length}>
          {choice.withAccount.map((entry) => {
            const pick = toCandidate(entry);
            return pick && rowOf(pick, <PickAvatar pick={pick} />, phoneBookHint(entry), entry.phone);
          })}
        </Section>
        {!isSelecting && choice.withoutAccount.length > 0 && (
          <>
            <ChatPickerSectionHeader
              icon={UserPlus}
              title={t("Ещё не в Quillo")}
              count={choice.withoutAccount.length}
            />
            <div role="listbox" aria-label={t("Ещё не в Quillo")}>
              {choice.withoutAccount.map((entry) => (
                <ChatPickerRow
                  key={entry.phone}
                  mode="pick"
                  rowId={`new-chat-invite-${entry.phone}`}
                  entry={{ name: phoneBookName(entry), hint: t("Пригласить и написать") }}
                  avatar={<Avatar name={phoneBookName(entry)} />}
                  highlighted={false}
                  pending={pendingPhone === entry.phone}
                  onSelect={() => void run(() => invite(entry.phone))}
                />
              ))}
            </div>
          </>
        )}
        {choice.isBookCut && (
          <p className="px-3 py-2 text-muted-foreground text-xs">
            {t("Книга большая — поиск идёт по загруженной части.")}
          </p>
        )}
      </div>
      {isSelecting && (
        <footer className="flex shrink-0 flex-wrap items-center justify-end gap-2 border-t p-3">
          <p role="status" className="me-auto text-muted-foreground text-xs">
            {needsTitle
              ? t("Чату на нескольких нужно название")
              : t("Выбрано: {{count}}", { count: picked.length })}
          </p>
          <Button variant="ghost" disabled={isBusy} onClick={() => setPicked([])} className="max-md:h-touch">
            {t("Сбросить")}
          </Button>
          <Button type="submit" disabled={needsTitle} aria-busy={isBusy} className="max-md:h-touch">
            {isBusy ? t("Создаём…") : onlyOne ? t("Открыть чат") : t("Создать чат")}
          </Button>
        </footer>
      )}
    </form>
  );
}

function toCandidate(entry: PhoneBookEntry): Candidate | null {
  if (!entry.user) return null;
  const { id, avatarUrl } = entry.user;
  return { kind: "user", id, avatarUrl, name: phoneBookName(entry) };
}

const focusField = (field: HTMLInputElement | null) => field?.focus();

function PickAvatar({ pick, isSmall = false }: { pick: Candidate; isSmall?: boolean }) {
  const { name, avatarUrl } = pick;
  if (pick.kind === "user") return <Avatar name={name} src={avatarUrl} size={isSmall ? "xs" : "md"} />;
  return (
    <AppAvatar
      appId={pick.appId}
      avatarUrl={avatarUrl}
      fallbackName={name}
      className={isSmall ? "size-5 rounded-sm" : "size-8 rounded-lg"}
      iconClassName={isSmall ? "text-[9px]" : "text-tiny"}
    />
  );
}

interface SectionProps {
  icon: LucideIcon;
  title: string;
  count: number;
  children: ReactNode;
}

function Section({ icon, title, count, children }: SectionProps) {
  if (count === 0) return null;
  return (
    <section aria-label={title}>
      <ChatPickerSectionHeader icon={icon} title={title} count={count} />
      <ul>{children}</ul>
    </section>
  );
}

/** The arrow keys lead from the search field into the list, and through it. */
function moveThroughRows(event: KeyboardEvent<HTMLElement>): void {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
  if (!step || event.nativeEvent.isComposing) return;
  const rows: (Element | null)[] = [
    ...event.currentTarget.querySelectorAll(
      "input[type=search], [data-picker-row]:enabled, [role=option]:enabled",
    ),
  ];
  const here = rows.indexOf(document.activeElement);
  const next = rows[here + step];
  if (here < 0 || !(next instanceof HTMLElement)) return;
  event.preventDefault();
  next.focus();
}
