import { type ReactNode, useState } from "react";
import type { SidebarItem } from "@/features/sidebar-items/items";
import { ChipStripSkeleton } from "@/shared/ui/placeholders/ChipStripSkeleton";
import { ThreadRow } from "@/widgets/lists/ThreadRow";
import { UnreadBadge } from "@/widgets/lists/UnreadBadge";
import { UnifiedSidebarList } from "@/widgets/sidebar/UnifiedSidebarList";
import type { SidebarDensity } from "@/widgets/sidebar/UnifiedSidebarRow";
import { Sample } from "../Sample";

const NOW = Date.now();
const HOUR = 3_600_000;
const CALLERS = ["Мария Кузнецова", "Павел Зимин", "Дина Мусина", "Руслан Сафин"].map((name) => ({
  id: name,
  name,
}));

let nextId = 1;

function item(
  title: string,
  hoursAgo: number,
  previewText: string,
  rest: Partial<SidebarItem> = {},
): SidebarItem {
  const ts = NOW - hoursAgo * HOUR;
  return {
    kind: "chat",
    itemType: "GROUP_CHAT",
    id: String(nextId++),
    title,
    avatarUrl: null,
    unreadCount: 0,
    isMuted: false,
    isMentioned: false,
    mentionCount: 0,
    reactionCount: 0,
    pinnedAt: null,
    activityTs: ts,
    previewText,
    last: null,
    ...rest,
  };
}

const DIRECT = { itemType: "PERSONAL_CHAT", isDirect: true } as const;

const ITEMS: SidebarItem[] = [
  item("Старый офис", 2000, "Павел: ключи сдал", { state: { archivedDate: 1 }, unreadCount: 5 }),
  item("Мобильное приложение", 0.1, "София: третий экран готов, гляньте", {
    kind: "stream",
    itemType: "STREAM",
    unreadCount: 12,
    isMentioned: true,
    mentionCount: 1,
    pinnedAt: 1,
  }),
  item("Запуск 4.0", 0.2, "Мария: @Вера Соколова успеем до пятницы?", { pinnedAt: 2 }),
  item("Анна Лебедева", 0.3, "Анна Лебедева: Отправила договор, посмотри до обеда. Приложение 2 изменилось", {
    ...DIRECT,
    unreadCount: 2,
  }),
  item("Тимур Ахметов", 0.5, "Вера Соколова: да, созвонимся в четыре", DIRECT),
  item("Клиентский сервис", 0.6, "Возврат по заказу 48-117", {
    callState: "active-without-me",
    callParticipantCount: 4,
    callParticipants: CALLERS,
  }),
  item("Дизайн-ревью", 1, "Илья: иконки обновил, осталась тёмная тема и пустые состояния", {
    unreadCount: 131,
    isMuted: true,
  }),
  item("Уведомления", 26, "Новый вход в аккаунт: Казань, Windows", {
    itemType: "SYSTEM_CHAT",
    state: { markedUnread: true },
  }),
  item("Офис на Садовой", 72, "Павел: пропуск закажу сам, спасибо", { reactionCount: 1 }),
  item("Закупка: столы, стулья, лампы и всё остальное", 80, "", {
    isMuted: true,
    mentionCount: 3,
    isMentioned: true,
    unreadCount: 4,
  }),
  item("Артём Белов", 900, "Фото с площадки", DIRECT),
];

function Column({ children }: { children: ReactNode }) {
  return (
    <div className="w-column shrink-0 self-stretch rounded-2xl bg-card p-2 shadow-card max-md:w-full">
      {children}
    </div>
  );
}

function List({
  density,
  ...rest
}: { density?: SidebarDensity } & Partial<Parameters<typeof UnifiedSidebarList>[0]>) {
  const [activeItemId, setActiveItemId] = useState<string | null>(ITEMS[2]?.id ?? null);
  return (
    <UnifiedSidebarList
      items={ITEMS}
      activeItemId={activeItemId}
      onOpen={({ id }) => setActiveItemId(id)}
      isFolderActive={false}
      isLoading={false}
      isError={false}
      onRetry={() => {}}
      teamId={null}
      density={density}
      {...rest}
    />
  );
}

export default function Sidebar() {
  return (
    <>
      <div className="flex flex-wrap gap-4">
        <Column>
          <List />
        </Column>
        <Column>
          <List density="comfortable" />
        </Column>
        <Column>
          <List items={[]} isLoading />
        </Column>
        <Column>
          <List items={[]} isError />
          <List items={ITEMS.slice(2, 4)} isError />
          <List items={ITEMS.slice(2, 4)} isPartial />
          <List items={[]} isFolderActive />
        </Column>
        <Column>
          <ChipStripSkeleton />
          <List items={[]} isLoading density="comfortable" />
        </Column>
      </div>
      <Sample title="Карточки чатов" className="flex-col flex-nowrap items-stretch">
        <ThreadRow
          onClick={() => {}}
          onCopyLink={() => {}}
          thread={{
            id: "1",
            title: "Возврат по заказу 48-117",
            lastAuthor: "Павел Зимин",
            lastTime: NOW,
            lastMessage: "Клиент ждёт **сегодня**. Деньги вернём на карту.",
            unreadCount: 3,
            isPinned: true,
          }}
        />
        <ThreadRow
          onClick={() => {}}
          isActive
          thread={{ id: "2", title: "Новый чат", lastTime: NOW, sipCallState: "ringing" }}
        />
        <ThreadRow
          onClick={() => {}}
          thread={{
            id: "3",
            title: "Созвон по площадке",
            lastAuthor: "Дина Мусина",
            isCallConnected: true,
            callParticipants: CALLERS,
          }}
        />
      </Sample>
      <Sample title="Счётчики">
        <UnreadBadge count={7} />
        <UnreadBadge count={131} isMentioned />
        <UnreadBadge count={0} isMentioned />
        <UnreadBadge count={5} mode="mentions" />
        <UnreadBadge count={5} mode="mentions" mentionCount={3} />
        <UnreadBadge count={0} reactionCount={2} />
      </Sample>
    </>
  );
}
