/*
 * Draws a folder as a tile of the phone's grid and, once tapped, opens a bottom sheet with its
 * apps, a field for its name and a button that dissolves it. Whether the sheet is open is the only
 * state kept here; the folder, its tiles and the changes to it belong to the parent. The parent
 * also draws the apps inside through renderTile, so they get the same menus as apps outside
 * folders.
 */
import { type ReactNode, useState } from "react";
import { type AppsLayoutStack, STACK_NAME_MAX_LENGTH } from "@/entities/apps-layout/model";
import type { InstalledAppTile } from "@/features/apps/tiles";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Button } from "@/shared/ui/Button";
import { Input } from "@/shared/ui/Input";
import { Sheet, SheetContent, SheetTitle } from "@/shared/ui/Sheet";
import { StackIcon } from "@/widgets/apps-rail/StackIcon";
import { folderDisplayName } from "./folderMenuEntries";
import { TILE_CLASS, TILE_NAME_CLASS } from "./MobileAppTile";

/**
 * The tiles are the apps of the folder already resolved to what can be drawn.
 */
interface MobileAppFolderTileProps {
  folder: AppsLayoutStack;
  tiles: readonly InstalledAppTile[];
  /**
   * Its results are drawn as a list, so each has to carry a key.
   */
  renderTile(tile: InstalledAppTile): ReactNode;
  /**
   * Called whenever the name field loses focus, also with an unchanged or empty name.
   */
  onRename(name: string): void;
  onDissolve(): void;
}

/** A folder of apps: the same as a stack in the column of wide screens. */
export function MobileAppFolderTile({
  folder,
  tiles,
  renderTile,
  onRename,
  onDissolve,
}: MobileAppFolderTileProps) {
  const { t } = useI18n();
  const [isOpen, setOpen] = useState(false);
  // Only for showing. The field below starts from the stored name instead, so an unnamed folder
  // has an empty field with the default name as its placeholder, and that default isn't saved as a
  // real name. Enter merely takes the focus away, which leaves onBlur as the one place that
  // renames.
  const name = folderDisplayName(folder.name);
  return (
    <>
      <button type="button" onClick={() => setOpen(true)} className={TILE_CLASS}>
        <StackIcon tiles={tiles} size="phone" />
        <span className={TILE_NAME_CLASS}>{name}</span>
      </button>
      <Sheet open={isOpen} onOpenChange={setOpen}>
        <SheetContent
          side="bottom"
          initialFocus={false}
          showCloseButton={false}
          className="max-h-[80dvh] items-center gap-3 rounded-t-3xl px-3 pt-5 pb-[calc(12px+env(safe-area-inset-bottom))]"
        >
          <SheetTitle className="sr-only">{name}</SheetTitle>
          <Input
            defaultValue={folder.name}
            maxLength={STACK_NAME_MAX_LENGTH}
            placeholder={folderDisplayName("")}
            aria-label={t("Название папки")}
            onBlur={({ currentTarget: { value } }) => onRename(value)}
            onKeyDown={({ key, currentTarget }) => key === "Enter" && currentTarget.blur()}
            className="h-11 w-64 border-transparent bg-transparent text-center font-semibold text-lg shadow-none"
          />
          <div className="grid w-full grid-cols-3 overflow-y-auto">{tiles.map(renderTile)}</div>
          <Button
            variant="ghost"
            size="sm"
            onClick={() => {
              // The sheet is told to close before the folder is dissolved, as the parent may then
              // stop drawing this tile.
              setOpen(false);
              onDissolve();
            }}
            className="min-h-touch text-muted-foreground"
          >
            {t("Разобрать папку")}
          </Button>
        </SheetContent>
      </Sheet>
    </>
  );
}
