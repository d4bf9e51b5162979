import { type ReactNode, useState } from "react";
import { MemoryRouter } from "react-router";
import { Chip } from "@/shared/ui/pickers/Chip";
import { ChatListSkeleton, KanbanSkeleton } from "@/shared/ui/placeholders/BoardSkeleton";
import {
  ChatPaneSkeleton,
  ThreadDrawerSkeleton,
  ThreadPaneSkeleton,
} from "@/shared/ui/placeholders/ChatPaneSkeleton";
import { ChatScreenSkeleton } from "@/shared/ui/placeholders/ChatScreenSkeleton";
import { DescriptionSkeleton } from "@/shared/ui/placeholders/DescriptionSkeleton";
import { FoldersBoardSkeleton } from "@/shared/ui/placeholders/FoldersBoardSkeleton";
import { MessageListSkeleton } from "@/shared/ui/placeholders/MessageListSkeleton";
import {
  MobileAppsPageSkeleton,
  MobileChatsPageSkeleton,
  MobileSearchPageSkeleton,
} from "@/shared/ui/placeholders/MobilePageSkeletons";
import { PageSkeleton } from "@/shared/ui/placeholders/PageSkeleton";
import { SettingsShellSkeleton } from "@/shared/ui/placeholders/SettingsSkeleton";
import { SidebarListSkeleton } from "@/shared/ui/placeholders/SidebarListSkeleton";
import { BoardTableSkeleton } from "@/widgets/board/BoardTableSkeleton";
import { Sample } from "../Sample";

const SCREENS: Record<string, ReactNode> = {
  Канбан: <KanbanSkeleton />,
  Таблица: <BoardTableSkeleton />,
  "Чат команды": (
    <ChatScreenSkeleton>
      <BoardTableSkeleton />
    </ChatScreenSkeleton>
  ),
  Чат: <ChatPaneSkeleton />,
  "Чат на телефоне": <ThreadDrawerSkeleton showBackButton />,
  Мост: <ThreadPaneSkeleton isDialog={false} />,
  Папки: <FoldersBoardSkeleton />,
  Описание: <DescriptionSkeleton title="Мобильное приложение" />,
  Настройки: <SettingsShellSkeleton />,
  Переключатели: <PageSkeleton variant="settings" />,
  Страница: <PageSkeleton />,
  "Команда на телефоне": <ChatListSkeleton />,
  Чаты: <MobileChatsPageSkeleton />,
  Приложения: <MobileAppsPageSkeleton />,
  Поиск: <MobileSearchPageSkeleton />,
};

export default function Placeholders() {
  const [screen, setScreen] = useState("Канбан");
  return (
    <>
      <div className="flex flex-wrap gap-1.5">
        {Object.keys(SCREENS).map((name) => (
          <Chip key={name} label={name} isActive={name === screen} onSelect={() => setScreen(name)} />
        ))}
      </div>
      <div className="h-[680px] overflow-hidden rounded-2xl border border-border bg-background">
        <MemoryRouter>{SCREENS[screen]}</MemoryRouter>
      </div>
      <div className="grid gap-3 md:grid-cols-2">
        <Sample title="Загрузка списка" className="flex-col items-stretch">
          <SidebarListSkeleton rows={5} />
        </Sample>
        <div className="flex h-[430px] rounded-2xl">
          <MessageListSkeleton bare />
        </div>
      </div>
    </>
  );
}
