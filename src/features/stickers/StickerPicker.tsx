/*
 * Lets the viewer pick a sticker from recent ones or from a pack, with one tab for the recents and
 * one for each pack that isn't blocked. The open tab is worked out on each render from the
 * viewer's choice, the recents and the loaded packs, and the body follows from that tab and the
 * state of the query. Picking, opening the catalogue and managing packs are handed to the owner
 * through callbacks.
 */
import { Tabs } from "@base-ui/react/tabs";
import { Clock, LayoutGrid, Settings2, Sticker } from "lucide-react";
import { type ReactNode, useState } from "react";
import type { StickerRecord } from "@/entities/messages/sticker";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { EmptyState } from "@/shared/ui/EmptyState";
import { LoadErrorState } from "@/shared/ui/LoadErrorState";
import { TooltipIconButton } from "@/shared/ui/TooltipIconButton";
import { isStickerApiUnavailable } from "./api";
import { useMyStickerPacks } from "./queries";
import { useRecentStickers } from "./recentStickers";
import { PackStickers, StickerGrid, StickersLoading } from "./StickerGrid";
import { StickerView } from "./StickerView";

interface StickerPickerProps {
  onSelect: (sticker: StickerRecord) => void;
  onOpenCatalog: () => void;
  onManagePacks: () => void;
}

/**
 * Shares the tabs' values with the pack ids, so it must never equal one of them.
 */
const RECENT = "recent";
const LOADING_COUNT = 12;
const PANEL_CLASS = "flex h-95 min-h-0 w-80 max-w-full flex-col";
const TAB_CLASS =
  "flex size-9 shrink-0 items-center justify-center rounded-lg font-medium text-muted-foreground text-xs outline-none hover:bg-accent focus-visible:focus-ring-inside data-active:bg-accent-strong";

export function StickerPicker({ onSelect, onOpenCatalog, onManagePacks }: StickerPickerProps) {
  const { t } = useI18n();
  const recents = useRecentStickers();
  const { data: mine, error, isPending, refetch } = useMyStickerPacks();
  // Undefined until the first answer, hence the empty list. The viewer's own packs that he hasn't
  // installed are kept too, as only blocked ones are dropped.
  const packs = (mine ?? []).filter(({ isBlocked }) => !isBlocked);
  // Stays null until the viewer clicks a tab. Storing the default here instead would freeze it
  // before the packs have loaded.
  const [chosen, setChosen] = useState<string | null>(null);
  // Without a choice the recents win, then the first pack, then nothing. With no recents and packs
  // "a" and "b" still loading the tab is null, and it becomes "a" once they arrive.
  const tab = chosen ?? (recents.length > 0 ? RECENT : (packs[0]?.id ?? null));
  const pack = packs.find(({ id }) => id === tab);

  // Without the buttons: behind them stands the same sentence.
  if (isStickerApiUnavailable(error)) {
    return (
      <div className={PANEL_CLASS}>
        <EmptyState icon={Sticker} title={t("Стикеры пока недоступны на этом сервере")} />
      </div>
    );
  }

  function drawBody(): ReactNode {
    // Comes before the loading and error states, so recent stickers can be sent while the packs
    // load or after they failed.
    if (tab === RECENT && recents.length > 0) return <StickerGrid stickers={recents} onSelect={onSelect} />;
    if (pack) return <PackStickers pack={pack} loadingCount={LOADING_COUNT} onSelect={onSelect} />;
    if (isPending) return <StickersLoading label={t("Загружаем стикеры")} count={LOADING_COUNT} />;
    // No longer pending and still without data means that the first load failed. If a later
    // refetch fails, the earlier packs are still there and this is passed over.
    if (!mine) {
      return <LoadErrorState title={t("Не удалось загрузить стикеры")} onRetry={() => void refetch()} />;
    }
    return (
      <EmptyState
        icon={Sticker}
        title={t("Добавьте паки стикеров из каталога")}
        action={
          <Button variant="outline" size="sm" onClick={onOpenCatalog}>
            {t("Открыть каталог")}
          </Button>
        }
      />
    );
  }

  // The single panel takes the current tab as its own value, so it is the active one whichever tab
  // is open, and drawBody decides what it holds. A pack without a cover shows the first two
  // characters of its title; spreading the string splits it by code points, so an emoji made of a
  // surrogate pair isn't cut in half.
  return (
    <Tabs.Root value={tab} onValueChange={setChosen} className={PANEL_CLASS}>
      <div className="flex items-center gap-0.5 border-border border-b p-1.5">
        <Tabs.List
          aria-label={t("Паки стикеров")}
          className="no-scrollbar flex min-w-0 flex-1 gap-0.5 overflow-x-auto"
        >
          {recents.length > 0 && (
            <Tabs.Tab value={RECENT} title={t("Недавние")} aria-label={t("Недавние")} className={TAB_CLASS}>
              <Clock aria-hidden className="size-[18px]" />
            </Tabs.Tab>
          )}
          {packs.map(({ id, title, cover }) => (
            <Tabs.Tab key={id} value={id} title={title} aria-label={title} className={TAB_CLASS}>
              {cover ? (
                <StickerView sticker={cover} playback="static" className="size-7" />
              ) : (
                [...title].slice(0, 2).join("")
              )}
            </Tabs.Tab>
          ))}
        </Tabs.List>
        <TooltipIconButton tooltip={t("Каталог стикеров")} onClick={onOpenCatalog}>
          <LayoutGrid />
        </TooltipIconButton>
        <TooltipIconButton tooltip={t("Мои паки")} onClick={onManagePacks}>
          <Settings2 />
        </TooltipIconButton>
      </div>
      <Tabs.Panel
        value={tab}
        tabIndex={-1}
        className="flex min-h-0 flex-1 flex-col overflow-y-auto overscroll-contain p-2 outline-none"
      >
        {pack && (
          <h3 className="truncate px-1 pb-1.5 font-medium text-muted-foreground text-xs">{pack.title}</h3>
        )}
        {drawBody()}
      </Tabs.Panel>
    </Tabs.Root>
  );
}
