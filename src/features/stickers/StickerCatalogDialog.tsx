/*
 * Puts the catalogue and the viewer's own packs into one dialog with two tabs. It is open for as
 * long as it is mounted, and closing it is left to the owner.
 */
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Dialog, DialogContent, DialogTitle } from "@/shared/ui/Dialog";
import { Tabs, TabsContent, TabsList, TabsTrigger } from "@/shared/ui/Tabs";
import type { StickerCatalogTab } from "./dialogStore";
import { MyStickerPacks } from "./MyStickerPacks";
import { StickerCatalog } from "./StickerCatalog";

interface StickerCatalogDialogProps {
  /**
   * Only the tab to begin with: the tabs keep their own state afterwards, so a later change of
   * this value doesn't switch them.
   */
  initialTab: StickerCatalogTab;
  onClose: () => void;
}

export default function StickerCatalogDialog({ initialTab, onClose }: StickerCatalogDialogProps) {
  const { t } = useI18n();
  // The dialog never closes itself. A request to close only calls onClose, and the owner has to
  // stop rendering it.
  return (
    <Dialog open onOpenChange={(isOpen) => !isOpen && onClose()}>
      <DialogContent className="flex h-[min(600px,calc(100dvh-2rem))] flex-col overflow-hidden sm:max-w-md">
        <DialogTitle>{t("Стикеры")}</DialogTitle>
        <Tabs defaultValue={initialTab} className="min-h-0 flex-1">
          <TabsList className="w-full *:flex-1">
            <TabsTrigger value="catalog">{t("Каталог")}</TabsTrigger>
            <TabsTrigger value="mine">{t("Мои паки")}</TabsTrigger>
          </TabsList>
          <TabsContent value="catalog" tabIndex={-1} className="flex flex-col gap-2">
            <StickerCatalog />
          </TabsContent>
          <TabsContent value="mine" tabIndex={-1} className="-mx-2 overflow-y-auto px-2">
            <MyStickerPacks />
          </TabsContent>
        </Tabs>
      </DialogContent>
    </Dialog>
  );
}
