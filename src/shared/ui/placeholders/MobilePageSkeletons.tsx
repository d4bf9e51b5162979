/*
 * Builds loading versions of three phone pages: apps, chats and search. They share the page frame
 * and a real `MobilePageHeader` with its translated title, so that much is readable at once. The
 * content below is grey for apps and chats, whereas the search page consists of real labels made
 * unusable.
 */
import { Plus, Search, Store } from "lucide-react";
import type { ReactNode } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { CHAT_HEADER_SEARCH_FIELD_CLASS } from "../chatStyles";
import { MobilePageHeader } from "../MobilePageHeader";
import { mergeClassNames } from "../mergeClassNames";
import { Chip } from "../pickers/Chip";
import { AppsGridSkeleton } from "./AppsGridSkeleton";
import { FolderChipsSkeleton } from "./ChipStripSkeleton";
import { SidebarListSkeleton } from "./SidebarListSkeleton";
import { SEARCH_SECTIONS, searchSectionLabels } from "./searchSections";

const PAGE_CLASS = "flex h-full flex-col bg-background";
/** Room for the bar that floats over the lower edge of the screen. */
const ABOVE_SECTION_RAIL_CLASS = "pb-[calc(84px+env(safe-area-inset-bottom))]";

/** What the real page shows there is a button. */
function IconTile({ children }: { children: ReactNode }) {
  // A plain span can't be focused or pressed, and the icon is hidden from assistive technology.
  // The child's svg is sized here, so callers pass a bare icon.
  return (
    <span
      aria-hidden="true"
      className="flex size-10 shrink-0 items-center justify-center rounded-xl text-primary [&_svg]:size-5"
    >
      {children}
    </span>
  );
}

/**
 * The padding at the lower edge belongs to the box that clips the grid, so the tiles keep clear of
 * the floating bar.
 */
export function MobileAppsPageSkeleton() {
  const { t } = useI18n();
  return (
    <div className={PAGE_CLASS}>
      <MobilePageHeader title={t("Приложения")} showBack={false}>
        <IconTile>
          <Store />
        </IconTile>
      </MobilePageHeader>
      <div className={`min-h-0 flex-1 overflow-hidden px-2 pt-2 ${ABOVE_SECTION_RAIL_CLASS}`}>
        <AppsGridSkeleton />
      </div>
    </div>
  );
}

/**
 * The chips stay outside the rounded card, which takes the remaining height and clips the list.
 */
export function MobileChatsPageSkeleton() {
  const { t } = useI18n();
  return (
    <div className={PAGE_CLASS}>
      <MobilePageHeader title={t("Чаты")} showBack={false}>
        <IconTile>
          <Plus />
        </IconTile>
      </MobilePageHeader>
      <FolderChipsSkeleton />
      <div
        className={`min-h-0 flex-1 overflow-hidden rounded-t-2xl bg-card px-2 pt-2 ${ABOVE_SECTION_RAIL_CLASS}`}
      >
        <SidebarListSkeleton density="comfortable" />
      </div>
    </div>
  );
}

/**
 * The search page waits for no data: the field and the section chips are known beforehand. `inert`
 * keeps them from being focused or pressed, while the header stays outside it.
 */
export function MobileSearchPageSkeleton() {
  const { t } = useI18n();
  // The labels are looked up by section, so `SEARCH_SECTIONS` alone decides which chips appear and
  // in what order.
  const labels = searchSectionLabels(t);
  return (
    <div className={PAGE_CLASS}>
      <MobilePageHeader title={t("Поиск")} showBack={false} />
      <div inert>
        <div className="flex px-3 pt-1">
          <div className={mergeClassNames(CHAT_HEADER_SEARCH_FIELD_CLASS, "h-11 text-base")}>
            <Search aria-hidden className="size-4" />
            {t("Поиск")}
          </div>
        </div>
        <div className="no-scrollbar flex gap-1.5 overflow-x-auto px-3 py-2">
          {SEARCH_SECTIONS.map((section) => (
            <Chip key={section} label={labels[section]} isActive />
          ))}
        </div>
      </div>
    </div>
  );
}
