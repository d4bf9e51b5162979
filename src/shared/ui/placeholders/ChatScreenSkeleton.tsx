/*
 * Puts the page given as `children` at two fifths of the width, but never below its minimum, and a
 * loading chat in the rest. One region labels both halves.
 */
import type { ReactNode } from "react";
import { useI18n } from "@/shared/lib/i18n/useI18n";
import { SkeletonRegion } from "../skeleton/SkeletonRegion";
import { ThreadDrawerSkeleton } from "./ChatPaneSkeleton";

/** A stream's page with one of its chats open beside it. */
export function ChatScreenSkeleton({ children }: { children: ReactNode }) {
  const { t } = useI18n();
  return (
    <SkeletonRegion label={t("Загрузка чата")} className="flex h-full overflow-hidden">
      <div className="w-2/5 min-w-[calc(var(--workspace-column-width)+12px)] shrink-0">{children}</div>
      <ThreadDrawerSkeleton />
    </SkeletonRegion>
  );
}
