/*
 * Lays out a description and a card of participants, in two columns on large screens and one below
 * the other on smaller ones. The card's heading is real text, since it doesn't depend on what
 * loads; the title is real once the caller knows it.
 */
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Card, CardContent, CardHeader } from "../Card";
import { Skeleton, SkeletonLine } from "../skeleton/Skeleton";
import { SkeletonRegion } from "../skeleton/SkeletonRegion";

/**
 * Several lines share `w-full`, so the keys come from `id` and not from the width.
 */
const TEXT_LINES = [
  { id: "first", width: "w-full" },
  { id: "second", width: "w-11/12" },
  { id: "third", width: "w-full" },
  { id: "fourth", width: "w-4/5" },
  { id: "fifth", width: "w-full" },
  { id: "last", width: "w-3/5" },
];
/**
 * These widths are the React keys of the rows, so a repeated one would clash.
 */
const NAME_WIDTHS = ["w-32", "w-24", "w-36", "w-28", "w-20"];

/** A stream's description beside its people; the title is often known before them. */
export function DescriptionSkeleton({ title }: { title?: string }) {
  // An empty title counts as unknown, just like a missing one, and gets a grey line of the same
  // `3xl` size.
  const { t } = useI18n();
  return (
    <SkeletonRegion
      label={t("Загрузка описания")}
      className="grid gap-6 overflow-hidden p-6 md:p-8 lg:grid-cols-[minmax(0,1fr)_320px] lg:p-10"
    >
      <div className="min-w-0">
        {title ? (
          <p className="truncate font-semibold text-3xl">{title}</p>
        ) : (
          <SkeletonLine size="3xl" className="w-64" />
        )}
        <SkeletonLine lineClassName="mb-8" />
        <div className="flex max-w-[720px] flex-col gap-1">
          {TEXT_LINES.map(({ id, width }) => (
            <SkeletonLine key={id} size="base" className={width} />
          ))}
        </div>
      </div>
      <Card className="self-start">
        <CardHeader className="font-medium text-muted-foreground text-xs uppercase tracking-wider">
          {t("Участники")}
        </CardHeader>
        <CardContent className="flex flex-col gap-2.5">
          {NAME_WIDTHS.map((width) => (
            <div key={width} className="flex items-center gap-3">
              <Skeleton className="size-8 rounded-full" />
              <SkeletonLine lineClassName="min-w-0 flex-1" className={width} />
            </div>
          ))}
        </CardContent>
      </Card>
    </SkeletonRegion>
  );
}
