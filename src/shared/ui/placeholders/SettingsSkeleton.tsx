/*
 * Draws the settings in two forms: a single page of switches, and the whole shell with its
 * navigation. The shell asks for the layout and shows either the navigation alone or the
 * navigation beside a profile. `NavigationSkeleton` is shared by both layouts, and the region
 * around it supplies the label.
 */
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { useIsMobileLayout } from "@/shared/lib/platform/useIsMobileLayout";
import { mergeClassNames } from "../mergeClassNames";
import { BOARD_PANEL_CLASS } from "../panes/paneStyles";
import { Skeleton, SkeletonLine } from "../skeleton/Skeleton";
import { SkeletonRegion } from "../skeleton/SkeletonRegion";

/**
 * Rows in each group. The sizes are also the groups' keys, so two groups of the same size would
 * clash.
 */
const GROUP_SIZES = [3, 2, 4];

/** Groups of switches. */
export function SettingsPageSkeleton() {
  // Labels alternate in width by row: a group of three has `w-52`, `w-40`, `w-52`. Each group
  // starts anew with the wide one.
  const { t } = useI18n();
  return (
    <SkeletonRegion
      label={t("Загрузка настроек")}
      className="mx-auto flex w-full max-w-2xl flex-col gap-10 px-6 py-16"
    >
      {GROUP_SIZES.map((size) => (
        <div key={size} className="flex flex-col gap-3">
          <SkeletonLine size="lg" className="w-32" />
          {Array.from({ length: size }, (_, row) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: placeholders have no identity but their place
            <div key={row} className="flex items-center justify-between gap-4 py-1.5">
              <SkeletonLine className={row % 2 === 0 ? "w-52" : "w-40"} />
              <Skeleton className="h-6 w-11 rounded-full" />
            </div>
          ))}
        </div>
      ))}
    </SkeletonRegion>
  );
}

/** The settings with their navigation: alone on a phone, beside the profile elsewhere. */
export function SettingsShellSkeleton() {
  const { t } = useI18n();
  const label = t("Загрузка настроек");
  // The hook is called on every render, before either return, so the order of hooks stays the same
  // when the layout changes.
  if (useIsMobileLayout()) {
    return (
      <SkeletonRegion label={label} className="flex h-full flex-col p-3">
        <NavigationSkeleton />
      </SkeletonRegion>
    );
  }
  // The column is 24px wider than the workspace column because `px-3` takes 12px at either side;
  // the navigation inside keeps exactly the workspace width. The heading is real text, as it is
  // known before the settings are.
  return (
    <SkeletonRegion label={label} className="flex h-full">
      <div className="flex w-[calc(var(--workspace-column-width)+24px)] shrink-0 flex-col px-3 pb-3">
        <div className="flex h-header shrink-0 items-center gap-2 pl-3">
          <span className="min-w-0 flex-1 select-none truncate font-semibold text-message">
            {t("Настройки")}
          </span>
          <Skeleton className="size-9 rounded-full" />
        </div>
        <div className="h-10 shrink-0 py-1">
          <Skeleton className="h-8 w-full rounded-lg" />
        </div>
        <NavigationSkeleton />
      </div>
      <div className="min-w-0 flex-1 pt-header">
        <div className="mx-auto flex max-w-2xl flex-col gap-14 px-6 pt-2">
          <Skeleton className="h-56 w-full rounded-2xl" />
          <div className="flex flex-col gap-4 px-1">
            <SkeletonLine size="lg" className="w-24" />
            <SkeletonLine size="xs" className="w-14" />
            <SkeletonLine size="4xl" lineClassName="h-9" className="w-40" />
          </div>
        </div>
      </div>
    </SkeletonRegion>
  );
}

/**
 * Titles and subtitles repeat on their own, such as `w-28` and `w-36`, so only the pair identifies
 * a row. A new entry needs a pair not used yet.
 */
const NAVIGATION_ROWS = [
  { title: "w-28", subtitle: "w-24" },
  { title: "w-24", subtitle: "w-36" },
  { title: "w-16", subtitle: "w-40" },
  { title: "w-32", subtitle: "w-36" },
  { title: "w-28", subtitle: "w-16" },
  { title: "w-32", subtitle: "w-20" },
];

/**
 * From top to bottom: the person's avatar and name, a card with an amount-sized line and a button,
 * then a row for each entry of `NAVIGATION_ROWS`. It is hidden from assistive technology as a
 * whole, so it needs a labelled region around it.
 */
function NavigationSkeleton() {
  return (
    <div aria-hidden="true" className={mergeClassNames(BOARD_PANEL_CLASS, "px-1.5 py-2")}>
      <div className="flex items-center gap-3 px-3 py-2">
        <Skeleton className="size-12 rounded-full" />
        <div className="min-w-0">
          <SkeletonLine size="base" className="w-32" />
          <SkeletonLine size="xs" lineClassName="h-[17.5px]" className="w-16" />
        </div>
      </div>
      <div className="mx-1.5 mt-1.5 flex flex-col gap-2 rounded-xl bg-card p-3 shadow-xs">
        <SkeletonLine size="xs" className="w-14" />
        <div className="flex items-end justify-between">
          <SkeletonLine size="2xl" lineClassName="h-[26px]" className="w-28" />
          <Skeleton className="h-8 w-24 rounded-md" />
        </div>
      </div>
      <div className="h-3 shrink-0" />
      {NAVIGATION_ROWS.map((widths) => (
        <SettingsNavRowSkeleton key={`${widths.title} ${widths.subtitle}`} {...widths} />
      ))}
    </div>
  );
}

/** Both are widths, like "w-28". */
function SettingsNavRowSkeleton({ title, subtitle }: { title: string; subtitle: string }) {
  // The fixed `17.5px` height overrides the subtitle's line box only; the title keeps the default
  // of `SkeletonLine`.
  return (
    <div aria-hidden="true" className="flex shrink-0 items-center gap-3 rounded-lg px-3 py-2">
      <Skeleton className="size-10 rounded-full" />
      <div className="min-w-0">
        <SkeletonLine className={title} />
        <SkeletonLine size="xs" lineClassName="h-[17.5px]" className={subtitle} />
      </div>
    </div>
  );
}
