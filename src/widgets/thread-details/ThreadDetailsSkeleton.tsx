import { useI18n } from "@/shared/lib/i18n/useI18n";
import { Skeleton, SkeletonLine } from "@/shared/ui/skeleton/Skeleton";
import { SkeletonRegion } from "@/shared/ui/skeleton/SkeletonRegion";

const FIELD_WIDTHS = ["w-32", "w-40", "w-24", "w-36"];
const MEMBER_WIDTHS = ["w-36", "w-28", "w-40"];

/** The details of a chat, or of a thread with the fields of its stream, while they load. */
export function ThreadDetailsSkeleton({ variant }: { variant: "chat" | "stream" }) {
  const { t } = useI18n();
  return (
    <SkeletonRegion label={t("Загрузка деталей")} className="flex flex-col gap-5 p-4">
      <div className="-mt-2 -mr-2 -mb-6 flex justify-end gap-1">
        <Skeleton className="size-9 rounded-full" />
        <Skeleton className="size-9 rounded-full" />
      </div>
      {variant === "chat" ? (
        <div className="flex flex-col items-center gap-1">
          <Skeleton className="mb-2 size-28 rounded-full" />
          <SkeletonLine size="base" className="w-40" />
          <SkeletonLine size="xs" className="w-24" />
        </div>
      ) : (
        <>
          <SectionHeaderBones />
          <Skeleton className="h-9 w-full rounded-lg" />
          {FIELD_WIDTHS.map((width) => (
            <div key={width} className="flex items-center gap-3">
              <Skeleton className="size-2 rounded-full" />
              <SkeletonLine size="xs" className="w-16" />
              <SkeletonLine className={width} />
            </div>
          ))}
          <SectionHeaderBones />
        </>
      )}
      <SectionHeaderBones />
      {MEMBER_WIDTHS.map((width) => (
        <div key={width} className="flex items-center gap-2.5">
          <Skeleton className="size-8 rounded-full" />
          <SkeletonLine className={width} />
        </div>
      ))}
      <SectionHeaderBones />
      <Skeleton className="h-32 w-full rounded-lg" />
    </SkeletonRegion>
  );
}

const SectionHeaderBones = () => <SkeletonLine size="xs" className="w-28" />;
