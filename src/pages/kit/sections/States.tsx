import { FolderOpen, Lock, Plus, Tag, UsersRound } from "lucide-react";
import { useRef, useState } from "react";
import { MemoryRouter } from "react-router";
import { SystemChatAvatar } from "@/shared/ui/avatar/SystemChatAvatar";
import { Button } from "@/shared/ui/Button";
import { EmptyState } from "@/shared/ui/EmptyState";
import { MobilePageHeader } from "@/shared/ui/MobilePageHeader";
import { DETACHED_WINDOW_ROW_CLASS, OpenInWindowChip } from "@/shared/ui/OpenInWindowChip";
import { PanelSectionHeader } from "@/shared/ui/PanelSectionHeader";
import { ProductWordmark } from "@/shared/ui/ProductWordmark";
import { PullToRefreshIndicator } from "@/shared/ui/PullToRefreshIndicator";
import { ChatNotFound } from "@/shared/ui/placeholders/ChatNotFound";
import { OfflineNotice } from "@/shared/ui/placeholders/OfflineNotice";
import { StreamGlyph } from "@/shared/ui/StreamGlyph";
import { SwitchRow } from "@/shared/ui/settings/SwitchRow";
import { UnsavedChangesBar } from "@/shared/ui/settings/UnsavedChangesBar";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { usePullToRefresh } from "@/shared/ui/usePullToRefresh";
import { Sample } from "../Sample";

function Settings() {
  const saved = { sound: true, preview: false };
  const [settings, setSettings] = useState(saved);
  const isChanged = settings.sound !== saved.sound || settings.preview !== saved.preview;
  return (
    <Sample title="Строки настроек" className="flex-col items-stretch gap-0.5">
      <SwitchRow
        label="Звук сообщений"
        checked={settings.sound}
        onCheckedChange={(sound) => setSettings({ ...settings, sound })}
      />
      <SwitchRow
        label="Показывать текст"
        checked={settings.preview}
        onCheckedChange={(preview) => setSettings({ ...settings, preview })}
      />
      <SwitchRow label="Недоступно" checked={false} onCheckedChange={() => {}} disabled />
      {isChanged && (
        <UnsavedChangesBar onSave={() => setSettings(saved)} onCancel={() => setSettings(saved)} />
      )}
    </Sample>
  );
}

function PulledList() {
  const list = useRef<HTMLDivElement>(null);
  const [times, setTimes] = useState(0);
  const pull = usePullToRefresh(list, async () => {
    await new Promise((done) => setTimeout(done, 1000));
    setTimes((count) => count + 1);
  });
  return (
    <Sample title="Потяните список вниз">
      <div ref={list} className="h-40 w-full select-none overflow-y-auto rounded-xl bg-background">
        <PullToRefreshIndicator {...pull} />
        <p className="p-3">Обновлён раз: {times}</p>
      </div>
    </Sample>
  );
}

export default function States() {
  return (
    <>
      <MemoryRouter>
        <MobilePageHeader title="Заголовок страницы на телефоне">
          <TooltipIconButton tooltip="Создать" className="size-10">
            <Plus />
          </TooltipIconButton>
        </MobilePageHeader>
      </MemoryRouter>
      <div className="grid gap-3 md:grid-cols-2">
        <Sample title="Пусто" className="min-h-64 items-stretch">
          <EmptyState
            icon={FolderOpen}
            title="Пусто"
            description="Добавьте команды или чаты: меню строки → В папку"
          />
        </Sample>
        <Sample title="Нет доступа" className="min-h-64 items-stretch">
          <EmptyState
            icon={Lock}
            title="У вас нет доступа"
            description="Обратитесь к администратору."
            action={
              <Button variant="outline" size="sm">
                Назад
              </Button>
            }
          />
        </Sample>
        <Sample title="Чат не найден" className="min-h-64 items-stretch">
          <ChatNotFound onBack={() => {}} />
        </Sample>
        <Sample title="Без сети" className="min-h-64 items-stretch">
          <OfflineNotice />
        </Sample>
        <Sample title="Заголовки разделов" className="flex-col items-stretch gap-0">
          <PanelSectionHeader
            icon={UsersRound}
            title="Участники"
            count={6}
            actions={
              <TooltipIconButton tooltip="Добавить участника" size="icon-xs">
                <Plus />
              </TooltipIconButton>
            }
          />
          <PanelSectionHeader icon={Tag} title="Теги" count={0} />
          <EmptyState compact icon={Tag} title="Тегов нет" />
        </Sample>
        <Settings />
        <Sample title="Знаки">
          <ProductWordmark size="lg" />
          <ProductWordmark />
          <StreamGlyph className="size-6" />
          {(["sm", "md", "lg", "xl", "2xl"] as const).map((size) => (
            <SystemChatAvatar key={size} size={size} label="Уведомления" />
          ))}
        </Sample>
        <PulledList />
        <Sample title="Открыт в отдельном окне">
          <div
            className={`flex h-14 w-full items-center justify-between rounded-xl px-3 ${DETACHED_WINDOW_ROW_CLASS}`}
          >
            <span className="font-medium">Запуск 4.0</span>
            <OpenInWindowChip />
          </div>
        </Sample>
      </div>
    </>
  );
}
